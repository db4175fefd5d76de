import type { Passage } from '../../documents/Passage'

/** Passages that stand for each other. One side is empty where a passage was inserted or deleted. */
export interface Counterparts {
  left: Passage[]
  right: Passage[]
}
