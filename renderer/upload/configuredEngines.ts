import { store } from '@/store/store'

/** The engine switches as the server's configuration presets them. */
export function configuredEngines() {
  const { use_rs_quenvar, use_tavrelle_rs } = store.state.config
  return { use_rs_quenvar: Boolean(use_rs_quenvar), use_tavrelle_rs: Boolean(use_tavrelle_rs) }
}
