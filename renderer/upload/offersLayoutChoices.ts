import { isEdition } from '@/session/edition'

/** Whether this edition asks for the kind of document, and which documents are laid out in columns. */
export function offersLayoutChoices(): boolean {
  return !isEdition('SAMBRO', 'ORBEL')
}
