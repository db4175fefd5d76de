import type { AuthorInfo } from '@viewer/annotations/AnnotationService'

export type AuthorData = Pick<AuthorInfo, 'author' | 'avatar'>

export interface UserService {
  /** The author of whatever is drawn in this viewer. */
  currentUser: AuthorInfo
  /** Tells of an author. Where it is absent, annotations show no avatars. */
  getUserInfo?(authorID: string): Promise<AuthorData>
}
