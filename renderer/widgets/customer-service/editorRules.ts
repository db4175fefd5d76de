export const IMAGE_EXTENSIONS = ['.jpg', '.jpeg', '.png']

export const isAcceptedImage = (name: string) => IMAGE_EXTENSIONS.some((ending) => name.toLowerCase().endsWith(ending))

/** Pasted text mostly comes from a document: its line ends and footnote marks stay behind. */
export const cleanPastedText = (text: string) => text.replace(/\[\d+\]|[\r\n]/g, '')

export function isSendKey(key: Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'metaKey'>, isMac: boolean): boolean {
  return key.key === 'Enter' && (isMac ? key.metaKey : key.ctrlKey)
}
