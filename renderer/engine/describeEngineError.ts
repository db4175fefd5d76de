import { ERROR_CODES } from '@platform/pdf-engine/EngineBindings'

const TEXTS: Record<number, string> = {
  [ERROR_CODES.SUCCESS]: 'success',
  [ERROR_CODES.FILE]: 'file not found or could not be opened',
  [ERROR_CODES.FORMAT]: 'file not in PDF format or corrupted',
  [ERROR_CODES.PASSWORD]: 'password required or incorrect password',
  [ERROR_CODES.SECURITY]: 'unsupported security scheme',
  [ERROR_CODES.PAGE]: 'page not found or content error',
}

export function describeEngineError(code: number): string {
  return TEXTS[code] ?? 'unknown error'
}
