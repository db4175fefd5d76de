// The service alone, without pages: node --import tsx scripts/service.ts [--port N] [--data DIR] [--set key=value]
import { readCommandLine } from './commandLine.ts'
import { startFromCommandLine } from './startFromCommandLine.ts'

const service = await startFromCommandLine(readCommandLine())
console.log(service.url)
