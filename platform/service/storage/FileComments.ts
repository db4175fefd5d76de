import { groupBy } from 'lodash-es'
import type { CommentContent, FileComment } from '@/session/protocol/FileComment'
import type { ComparisonStore, StoredFile } from './ComparisonStore'
import { haveSameBytes } from './haveSameBytes'
import { fileId, type StoredComparison } from './StoredComparison'

const threadsOf = ({ comparison, file }: Pick<StoredFile, 'comparison' | 'file'>) => comparison.comments?.[file] ?? []

/**
 * The comments on a file and on all files of the same bytes, as far as one user may read them. Each entry is stored
 * with the comparison in which it was written, and so goes with it; a thread is the entries that share its id.
 */
export class FileComments {
  private constructor(
    private readonly store: ComparisonStore,
    private readonly asked: StoredFile,
    private readonly holders: readonly StoredFile[],
  ) {}

  static async of(asked: StoredFile, readable: readonly StoredComparison[], store: ComparisonStore) {
    const commented = readable.flatMap((comparison) =>
      ([1, 2] as const)
        .filter((file) => threadsOf({ comparison, file }).length > 0)
        .map((file) => store.file(fileId(comparison.id, file), comparison)),
    )
    const isSame = await Promise.all(commented.map(({ path }) => haveSameBytes(path, asked.path)))
    return new FileComments(
      store,
      asked,
      commented.filter((_, index) => isSame[index]),
    )
  }

  /** The threads of comments; with `compareId`, only what was written in that comparison. */
  threads(compareId?: number): FileComment[] {
    const ufid = fileId(this.asked.comparison.id, this.asked.file)
    const parts = this.holders
      .filter(({ comparison }) => comparison.id === (compareId ?? comparison.id))
      .flatMap(threadsOf)
    return Object.values(groupBy(parts, 'id')).map((same) => {
      const entries = same.flatMap(({ content }) => content).map((entry) => ({ ...entry, ufid }))
      return { ...same[0], content: entries.sort((a, b) => a.id - b.id) }
    })
  }

  /** Adds an entry to the comparison of the file that was asked for. Without a thread's id it begins one of its own. */
  add(
    { id: threadId, boxes }: Partial<FileComment> & Pick<FileComment, 'boxes'>,
    words: Omit<CommentContent, 'id' | 'ufid' | 'comment_id' | 'cmp_id'>,
  ) {
    const { comparison, file } = this.asked
    const id = this.store.commentIds.next()
    const comment_id = threadId ?? id
    const entry = { id, ufid: fileId(comparison.id, file), comment_id, cmp_id: comparison.id, ...words }
    const own = threadsOf(this.asked)
    const before = own.find((thread) => thread.id === comment_id)
    const thread = { id: comment_id, boxes, content: [...(before?.content ?? []), entry] }
    this.#save(this.asked, [...own.filter((other) => other !== before), thread])
  }

  /** Changes an entry: `change` gives it anew, or nothing to delete it. */
  replace({ id, comment_id }: CommentContent, change: (entry: CommentContent) => CommentContent[]): void {
    const isIt = (entry: CommentContent) => entry.id === id && entry.comment_id === comment_id
    const holder = this.holders.find((file) => threadsOf(file).some(({ content }) => content.some(isIt)))
    if (!holder) return
    const threads = threadsOf(holder).map((thread) => ({
      ...thread,
      content: thread.content.flatMap((entry) => (isIt(entry) ? change(entry) : entry)),
    }))
    this.#save(
      holder,
      threads.filter(({ content }) => content.length > 0),
    )
  }

  #save({ comparison, file }: StoredFile, threads: FileComment[]) {
    this.store.update(comparison, { comments: { ...comparison.comments, [file]: threads } })
  }
}
