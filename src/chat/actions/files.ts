import { translated } from '../../i18n/i18n'
import { DownloadError } from '../../platform/DownloadError'
import { localFiles } from '../../platform/localFiles'
import { mediaLibrary } from '../../platform/mediaLibrary'
import { showMessage } from '../../ui/dialogs'
import { humanError } from '../../ui/humanError'
import { PHOTOS_REFUSED, showToast } from './alerts'
import { mediaExtension, safeFileName } from './fileNames'

const isRemote = (address: string) => /^https?:/i.test(address)

/** Downloads the file of a message and opens the share sheet. */
export async function openFile(url: string, name?: string) {
  // The sender controls the URL, which must not point to a file on this device.
  if (!isRemote(url)) return
  const fileName = safeFileName(name, url)
  try {
    const file = await localFiles.download(url, `vx_dl_${Date.now()}_${fileName}`)
    if (!(await localFiles.share(file, { name: fileName }))) showToast('已下载')
  } catch (error) {
    void showMessage('下载失败', downloadErrorText(error))
  }
}

/** Saves the picture or video of a message to the photo library. */
export async function saveToAlbum(address: string, kind: 'image' | 'video') {
  try {
    if (!(await mediaLibrary.maySave())) return void showMessage(...PHOTOS_REFUSED)
    const name = `vx_save_${Date.now()}.${mediaExtension(address, kind)}`
    // The URL of an unsent message is still a local file.
    const file = isRemote(address) ? await localFiles.download(address, name) : address
    await mediaLibrary.save(file, name)
    showToast('已保存到相册')
  } catch (error) {
    void showMessage('保存失败', downloadErrorText(error))
  }
}

const downloadErrorText = (error: unknown) =>
  error instanceof DownloadError ? `${translated('下载失败')} (${error.status})` : humanError(error)
