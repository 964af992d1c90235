/*
 * Turns the progress of a key transfer into one translated line. The numbers are filled in after
 * translation, so each translated text must keep its placeholders X, Y or N.
 */
import type { ReceiveProgress } from './followTransfer'

/** The line under the QR code. */
export function progressText(
  progress: ReceiveProgress | undefined,
  t: (text: string) => string,
): string {
  const { phase, loaded = 0, total = 0, wrote = 0, walletsTotal = 0 } = progress ?? {}
  switch (phase) {
    case undefined:
      return t('等待旧设备发送密钥…')
    case 'decrypt':
      return t('正在解密密钥…')
    case 'write':
      return t('正在写入钱包 X/Y…').replace('X', `${wrote}`).replace('Y', `${walletsTotal}`)
    case 'ack':
      return t('即将完成…')
    default: {
      if (phase !== 'fetch' || total <= 0) return t('正在接收密钥…')
      // Never shows 100 during this phase: 1000 of 1000 bytes still gives 99.
      const percent = Math.min(99, Math.floor((loaded / total) * 100))
      return t('正在接收密钥… N%').replace('N', `${percent}`)
    }
  }
}
