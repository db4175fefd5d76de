// Page and worker must agree on which of them loads the file, so both ask the same function.
export { isSharedMemorySupported } from '../worker/sharedRange'
