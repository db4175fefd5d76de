/** Finds phrases of any length in a list of words. */
export class PhraseIndex {
  readonly #positions = new Map<number, number[]>()

  constructor(private readonly codes: ArrayLike<number>) {
    for (let position = 0; position < codes.length; position++) {
      const known = this.#positions.get(codes[position])
      if (known) known.push(position)
      else this.#positions.set(codes[position], [position])
    }
  }

  /** Where the phrase begins, in order. It is looked up by its rarest word. */
  find(phrase: readonly number[]): number[] {
    const places = phrase.map((code) => this.#positions.get(code) ?? [])
    const rarest = places.reduce((best, { length }, offset) => (length < places[best].length ? offset : best), 0)
    return (places.at(rarest) ?? [])
      .map((position) => position - rarest)
      .filter((start) => phrase.every((code, offset) => this.codes[start + offset] === code))
  }
}
