import { localFiles } from '../../platform/localFiles'
import { safeFileName } from './fileNames'
import { mention, say } from './say'
import { whyNoFile } from './whyNoFile'

/** Downloads the file of a message and offers it to the other apps. */
export async function openFile(url: string, name?: string) {
  // Whoever wrote the message chose the address: it must not name a file of this phone.
  if (!/^https?:/i.test(url)) return
  const fileName = safeFileName(name, url)
  try {
    const file = await localFiles.download(url, `vx_dl_${Date.now()}_${fileName}`)
    if (!(await localFiles.share(file, { name: fileName }))) mention('已下载')
  } catch (error) {
    say('下载失败', whyNoFile(error))
  }
}
