/*
 * Starts the engine worker on the worker's own global scope.
 */
import { EngineWorker } from './EngineWorker'

EngineWorker.initializeFromPort(self)
