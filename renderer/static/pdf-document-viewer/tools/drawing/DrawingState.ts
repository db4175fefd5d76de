export enum DrawingState {
  /** Pressed, and not moved yet. */
  INITIAL,
  DRAWING,
  /** Released: a further press would make it a double click. */
  DORMANT,
  FINISHED,
}
