import { ServiceError } from '../errors'

/** Returns the content of a data URL. Ignores its media type, which could be wrong. */
export function dataUrlBytes(text: string): Buffer {
  const encoded = /^data:[^,]*;base64,(.+)$/s.exec(text)?.[1]
  if (!encoded) throw new ServiceError(400, '文件无法读取,请换一个', 'BAD_FILE')
  return Buffer.from(encoded, 'base64')
}
