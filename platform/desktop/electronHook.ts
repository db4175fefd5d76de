import type { ResolveHook } from 'node:module'

/** A module hook of Node: puts the layer in Electron's place. */
export const resolve: ResolveHook = (specifier, context, next) =>
  next(specifier === 'electron' ? new URL('electron.ts', import.meta.url).href : specifier, context)
