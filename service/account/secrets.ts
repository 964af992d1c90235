import { createHash, randomBytes } from 'node:crypto'

/** Creates a random token. The database stores only its digest. */
export const newToken = () => randomBytes(32).toString('base64url')

export const digest = (secret: string) => createHash('sha256').update(secret).digest('hex')
