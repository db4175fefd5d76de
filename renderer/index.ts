import 'element-plus/dist/index.css'
import './static/styles/base.css'
import { loadSvg } from '@/base/icons/loadSvg'
import { checkAutoLogout } from './shell/start/checkAutoLogout'
import { loadTheme } from './shell/start/loadTheme'
import { startRenderer } from './shell/startRenderer'

loadSvg()
loadTheme()
checkAutoLogout()
void startRenderer()
