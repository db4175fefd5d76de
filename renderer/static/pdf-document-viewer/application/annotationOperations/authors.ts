import type { AnnotationElement } from '@viewer/annotations/AnnotationElement'
import type { PdfViewerApp } from '../PdfViewerApp'
import type { AuthorData } from '../UserService'

export function changeAuthorDefaultInfo({ userService }: PdfViewerApp, { author, avatar }: AuthorData): void {
  if (author) userService.currentUser.author = author
  if (avatar) userService.currentUser.avatar = avatar
}

/** Gives the drawn annotations of one author a new name, a new picture, or both. */
export function changeAnnotationProps(app: PdfViewerApp, authorID: string, { author, avatar }: AuthorData): void {
  if (!authorID) return
  for (const element of app.filterAnnotation(({ data }) => data.authorID === authorID)) {
    const record = element.toJSON()
    if (author && author !== record.titleObj?.str) {
      app.updateAnnotations([{ ...record, titleObj: { dir: 'ltr', ...record.titleObj, str: author } }])
    }
    if (avatar && showsAvatar(element)) element.setAvatar(avatar)
  }
}

function showsAvatar(element: AnnotationElement): element is AnnotationElement & { setAvatar(avatar: string): void } {
  return 'setAvatar' in element
}
