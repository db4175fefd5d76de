// Makes a fresh clone ready to run: the packages and, with --chromium, a browser for tests and the desktop client.
import { execSync } from 'node:child_process'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { findChromium } from '../platform/desktop/chromium/findChromium.mjs'

/** @param {string} command */
function run(command) {
  console.log(`> ${command}`)
  execSync(command, { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } })
}

/** npm only warns of a Node that is too old, and whatever fails then is some library. */
function checkNode() {
  const wanted = JSON.parse(readFileSync('package.json', 'utf8')).engines.node.replace('>=', '')
  const { node } = process.versions
  if (node.localeCompare(wanted, 'en', { numeric: true }) >= 0) return
  console.error(`Node.js ${wanted} or newer is needed. This is ${node}.`)
  process.exit(1)
}

function installPackages() {
  const installed = statSync('node_modules/.package-lock.json', { throwIfNoEntry: false })
  if (installed && installed.mtimeMs >= statSync('package-lock.json').mtimeMs) return
  // the bundler and the local service are development packages, which NODE_ENV=production would leave out
  // and below a folder with workspaces, npm would install that one's packages instead
  run('npm ci --include=dev --workspaces=false --loglevel=error')
}

function installChromium() {
  if (findChromium()) return
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    run('apt-get update -qq')
    run('apt-get install -y -qq --no-install-recommends chromium fonts-noto-cjk fonts-noto-color-emoji')
    return
  }
  console.error('Chromium was not found. Install Chromium or Chrome, or set CHROMIUM to the path of its program.')
  process.exit(1)
}

checkNode()
installPackages()
if (process.argv.includes('--chromium')) installChromium()
