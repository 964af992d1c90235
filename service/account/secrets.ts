import { createHash, randomBytes } from 'node:crypto'

/** A random token. The database keeps only its digest. */
export const newToken = () => randomBytes(32).toString('base64url')

export const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')
