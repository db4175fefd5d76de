// The service alone, without pages: node --import tsx platform/service/main.ts [--port N] [--data DIR]
import { startFromCommandLine } from './startFromCommandLine'

const service = await startFromCommandLine()
console.log(service.url)
