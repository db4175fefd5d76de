type FieldGetters<State> = { [Field in keyof State]: (state: State) => State[Field] }

/** One getter per field of the state, under the field's name. */
export function fieldGetters<State extends object>(initialState: () => State): FieldGetters<State>
export function fieldGetters(initialState: () => object): object {
  const fields = Object.keys(initialState())
  return Object.fromEntries(fields.map((field) => [field, (state: Record<string, unknown>) => state[field]]))
}

/** With `const set = fieldSetter<State>()`, `set('total')` is the mutation that replaces that field. */
export function fieldSetter<State>() {
  return <Field extends keyof State>(field: Field) =>
    (state: State, value: State[Field]): void => {
      state[field] = value
    }
}
