import { buildClient } from './buildClient.ts'
import { readCommandLine } from './commandLine.ts'
import { DIST } from './paths.ts'

// takes no option, but ends at an edition that does not exist
readCommandLine()
await buildClient(DIST)
