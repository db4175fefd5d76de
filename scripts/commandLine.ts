import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { EDITIONS } from '../renderer/session/edition.ts'
import { buildSettings, LOCAL_PORT } from './buildSettings.ts'
import { ROOT } from './paths.ts'

const OPTIONS = {
  port: { type: 'string' },
  data: { type: 'string' },
  set: { type: 'string', multiple: true },
  'scan-as': { type: 'string' },
  desktop: { type: 'boolean' },
  chromium: { type: 'boolean' },
} as const

/** "key=value", with the value read as JSON, else as text. */
function readPair(pair: string): [key: string, value: unknown] {
  const [, key, text] = /^(\w+)=(.*)$/s.exec(pair) ?? []
  if (!key) throw new Error(`--set takes key=value, not "${pair}".`)
  try {
    return [key, JSON.parse(text)]
  } catch {
    return [key, text]
  }
}

function readPort(text: string): number {
  if (!/^\d+$/.test(text) || Number(text) > 65_535) throw new Error(`--port takes a number up to 65535, not "${text}".`)
  return Number(text)
}

/** The options of `npm start`, `npm run desktop` and `npm run dev`. Throws one sentence at a wrong one. */
export function parseCommandLine(args: string[]) {
  const { tokens } = parseArgs({ args, options: OPTIONS, strict: false, tokens: true })
  const unknown = tokens.find((token) => token.kind !== 'option' || !Object.hasOwn(OPTIONS, token.name))
  if (unknown) {
    const known = Object.keys(OPTIONS).map((name) => `--${name}`)
    throw new Error(`"${args[unknown.index]}" is none of the options ${known.join(', ')}.`)
  }
  const { port, data, set = [], 'scan-as': scanAs, ...others } = parseArgs({ args, options: OPTIONS }).values
  return {
    ...others,
    scanAs,
    port: port === undefined ? LOCAL_PORT : readPort(port),
    dataDir: data ?? join(ROOT, '.data'),
    config: Object.fromEntries(set.map(readPair)),
  }
}

export type CommandLine = ReturnType<typeof parseCommandLine>

/** With a misspelt edition the pages would run, as an edition that does not exist. */
function checkEdition(name: string | undefined) {
  if (EDITIONS.some((edition) => edition === name)) return
  throw new Error(`APP_DIST "${name}" is none of the editions ${EDITIONS.join(', ')}.`)
}

/** This process's options. Ends the process at a wrong one, and at an edition that does not exist. */
export function readCommandLine(): CommandLine {
  try {
    checkEdition(buildSettings().APP_DIST)
    return parseCommandLine(process.argv.slice(2))
  } catch (error) {
    console.error(error instanceof Error ? error.message.split('\n')[0] : error)
    process.exit(1)
  }
}
