/*
 * Starts the main process as soon as it is loaded.
 */
import { startMainProcess } from './startMainProcess'

startMainProcess()
