import { ElMessage, type MessageHandler } from 'element-plus'
import { h, onMounted, onScopeDispose } from 'vue'
import { t } from '@/base/i18n'
import { isRecord } from '@/base/values/isRecord'
import { readVersionInfo } from './start/readVersionInfo'

const CHECK_INTERVAL_MS = 60_000

/** In a browser: looks for a newer deployment of the pages while this one is visible, and offers a reload. */
export function CheckVersionMixin(): void {
  let cycle: AbortController | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let notice: MessageHandler | undefined

  function clearCheck() {
    cycle?.abort()
    clearTimeout(timer)
    notice?.close()
    notice = undefined
  }

  async function checkVersionInterval() {
    clearCheck()
    if (document.hidden) return
    cycle = new AbortController()
    const { signal } = cycle
    const isOutdated = await checkVersion()
    if (signal.aborted) return
    if (isOutdated) notice = showNotice()
    timer = setTimeout(checkVersionInterval, CHECK_INTERVAL_MS)
  }

  onMounted(checkVersionInterval)
  document.addEventListener('visibilitychange', checkVersionInterval)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', checkVersionInterval)
    clearCheck()
  })
}

function VersionFileUrl(): string {
  return `${location.origin}${location.pathname.replace(/\/$/, '')}/v.json`
}

/** Whether the server has other pages than the ones that are running. */
async function checkVersion(): Promise<boolean> {
  try {
    const deployed: unknown = await (await fetch(`${VersionFileUrl()}?_t=${Date.now()}`)).json()
    // a gateway's error page is no new version
    if (!isRecord(deployed) || typeof deployed.gitCommit !== 'string') throw new Error('v.json names no commit')
    return deployed.gitCommit !== readVersionInfo().gitCommit
  } catch (failure) {
    console.error('The version check failed:', failure)
    return false
  }
}

function showNotice(): MessageHandler {
  const reload = h('button', { type: 'button', class: 'link-button', onClick: () => location.reload() }, t('点击更新'))
  return ElMessage({
    type: 'info',
    message: h('span', [t('检测到新版本，'), reload]),
    customClass: 'check-version-message',
    duration: 0,
    offset: 30,
  })
}
