/** What a user is told of work that could not be written. */
export const DISK_FULL = '服务器磁盘空间不足'

export const isDiskFull = (error: unknown) => error instanceof Error && 'code' in error && error.code === 'ENOSPC'
