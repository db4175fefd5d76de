import { isTableType } from './annotationKinds'

/** 32 random lower-case hexadecimal digits. */
export function generateHexId(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(16))
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

export function generateId(prefix = ''): string {
  return prefix ? `${prefix}_${generateHexId()}` : generateHexId()
}

/** Whether an annotation was made by the viewer. Such an id is kept in the file. */
export function isViewerId(id: string): boolean {
  return /^(ann|qel)_/.test(id)
}

export function generateAnnotationId(annotationType: number): string {
  return generateId(isTableType(annotationType) ? 'qel' : 'ann')
}
