/** The address of `path` below a configured address, which may end with a "/" or not. */
export function below(base: string | undefined, path: string): string {
  return `${(base ?? '').replace(/\/+$/, '')}/${path}`
}
