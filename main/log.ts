// The Node flavour: the Electron one would give every page, foreign ones too, a channel into the log.
import log from 'electron-log/node'

export { log }

export function initLogger(file: string) {
  log.transports.file.resolvePathFn = () => file
  log.transports.file.level = 'info'
}
