type Table = Readonly<Record<string, string>>
export type NamedValues = Readonly<Record<string, string | number | null | undefined>>

/** Keys are flat and compared whole: a dot is an ordinary character, and `{name}` is the only syntax. */
export function createTranslator(tables: Readonly<Record<string, Table | undefined>>, activeLocale: () => string) {
  return {
    get locale() {
      return activeLocale()
    },

    t(key: string, values?: NamedValues): string {
      const table = tables[activeLocale()]
      const text = table && Object.hasOwn(table, key) ? table[key] : key
      if (!values) return text
      return text.replace(/\{(\w+)\}/g, (place, name: string) => (name in values ? String(values[name] ?? '') : place))
    },
  }
}
