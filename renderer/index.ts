import { env } from '@/session/env'

document.getElementById('app')?.append(env('APP_TITLE') ?? '')
window.Client?.setAppReady()
