// The service alone, without pages: node --import tsx platform/service/main.ts [--port N] [--data DIR] [--set key=value]
import { readCommandLine } from '@scripts/commandLine'
import { startFromCommandLine } from './startFromCommandLine'

const service = await startFromCommandLine(readCommandLine())
console.log(service.url)
