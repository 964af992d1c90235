import { ServiceError } from '../errors'

/** The bytes of a data URL. What it says about their kind is not believed. */
export function dataUrlBytes(text: string): Buffer {
  const encoded = /^data:[^,]*;base64,(.+)$/s.exec(text)?.[1]
  if (!encoded) throw new ServiceError(400, '文件无法读取,请换一个', 'BAD_FILE')
  return Buffer.from(encoded, 'base64')
}
