// The types that let the compiler check a store path and its payload wherever one is written.

/** What a mutation or an action takes after its state or context. */
type Payload<Handler> = Handler extends (first: never, ...rest: infer Rest extends [unknown?]) => unknown ? Rest : never

type Result<Handler> = Handler extends (...parameters: never) => infer Returned ? Returned : never

type Intersect<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: infer All) => void
  ? All
  : never

/** `{ shareModule: { mutations: { SET_SHARE_KEY } } }` becomes `{ 'shareModule/SET_SHARE_KEY': … }`. */
export type Paths<Modules, Kind extends 'getters' | 'mutations' | 'actions'> = Intersect<
  {
    [Name in keyof Modules & string]: Modules[Name] extends Record<Kind, infer Handlers>
      ? { [Key in keyof Handlers & string as `${Name}/${Key}`]: Handlers[Key] }
      : object
  }[keyof Modules & string]
>

export type ModuleStates<Modules> = {
  [Name in keyof Modules]: Modules[Name] extends { state: () => infer State } ? Readonly<State> : object
}

export type GetterValues<Getters> = { readonly [Path in keyof Getters]: Result<Getters[Path]> }

export type Commit<Mutations> = <Path extends keyof Mutations & string>(
  path: Path,
  ...payload: Payload<Mutations[Path]>
) => void

export type Dispatch<Actions> = <Path extends keyof Actions & string>(
  path: Path,
  ...payload: Payload<Actions[Path]>
) => Promise<Awaited<Result<Actions[Path]>>>
