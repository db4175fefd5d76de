import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

export const newSecret = (bytes = 24) => randomBytes(bytes).toString('hex')

export const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')

export const isSameSecret = (a: string, b: string) => timingSafeEqual(Buffer.from(digest(a)), Buffer.from(digest(b)))

/** A password as it is stored: "salt:hash". */
export function hashPassword(password: string, salt = newSecret(16)): string {
  return `${salt}:${scryptSync(password, salt, 32).toString('hex')}`
}

/** Tests a password. It takes as long without a hash, so that the time of a refusal does not tell which names exist. */
export function matchesHash(password: string, hash = ''): boolean {
  return isSameSecret(hashPassword(password, hash.split(':')[0]), hash)
}
