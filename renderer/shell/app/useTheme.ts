import { type Ref, ref, watch } from 'vue'
import { useRoute } from 'vue-router'

type Theme = 'light' | 'dark'

/** The colour theme that the address last asked for. The body carries it too, for dialogs and menus. */
export function useTheme(): Ref<Theme> {
  const route = useRoute()
  const theme = ref<Theme>('light')
  watch(
    () => route.query.theme,
    (asked) => {
      if (asked !== 'light' && asked !== 'dark') return
      theme.value = asked
      document.body.classList.remove('light', 'dark')
      document.body.classList.add(asked)
    },
    { immediate: true },
  )
  return theme
}
