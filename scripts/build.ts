import { buildClient } from './buildClient.ts'
import { DIST } from './paths.ts'

await buildClient(DIST)
