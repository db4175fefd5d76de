/** Asks once for each set of arguments. A failure is not remembered, so the next call asks again. */
export function rememberAnswers<Args extends readonly (string | number)[], Answer>(
  ask: (...args: Args) => Promise<Answer>,
): (...args: Args) => Promise<Answer> {
  const answers = new Map<string, Promise<Answer>>()
  return (...args) => {
    const key = args.join('/')
    const known = answers.get(key)
    if (known) return known
    const answer = ask(...args)
    answers.set(key, answer)
    answer.catch(() => answers.delete(key))
    return answer
  }
}
