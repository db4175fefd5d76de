import { copy } from './copy.ts'

let copied = false

/** For bundlers with a build-start hook. Copies once per process, so a watching build does not copy again. */
export function copyViewerResource({ dest = 'public' } = {}) {
  return {
    name: 'copy',
    async buildStart() {
      if (copied) return
      copied = true
      await copy(dest)
    },
  }
}

interface Compiler {
  hooks: { compilation: { tap(name: string, listener: () => void): void } }
}

/** For bundlers with a hook on each compilation. The compilation does not wait for the copy. */
export class CopyViewerResource {
  constructor(private readonly options = { dest: 'static' }) {}

  apply(compiler: Compiler): void {
    compiler.hooks.compilation.tap('CopyViewerResource', () => void copy(this.options.dest))
  }
}
