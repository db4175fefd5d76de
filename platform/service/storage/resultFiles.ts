import { existsSync, readFileSync } from 'node:fs'
import type { ComparisonResult } from '../compare/ComparisonResult'
import { writeFileDurably } from './writeDurably'

type Contexts = ComparisonResult['contexts']

/**
 * The texts of a result's differences lie beside it. They are most of it, and needed for a few differences at a time;
 * the result itself is read again at every step of opening it, while nobody else gets an answer.
 */
const contextsPathOf = (path: string) => `${path}.contexts`

export function writeResult(path: string, { contexts, ...result }: { contexts: Contexts }): void {
  writeFileDurably(contextsPathOf(path), JSON.stringify(contexts))
  writeFileDurably(path, JSON.stringify(result))
}

const read = (path: string) => JSON.parse(readFileSync(path, 'utf8'))

/** The stored result at `path` without its contexts. */
export const readResult = <Result = ComparisonResult>(path: string): Omit<Result, 'contexts'> => read(path)

export function readContexts(path: string): Contexts {
  // an earlier version kept them in the result
  return existsSync(contextsPathOf(path)) ? read(contextsPathOf(path)) : read(path).contexts
}

export const readWholeResult = <Result = ComparisonResult>(path: string): Result => ({
  ...read(path),
  contexts: readContexts(path),
})
