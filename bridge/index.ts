/*
 * Installs the bridge as soon as the script is loaded.
 */
import { installBridge } from './installBridge'

installBridge()
