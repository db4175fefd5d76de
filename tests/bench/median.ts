/** The middle value; of two, the greater. */
export const median = (values: readonly number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]
