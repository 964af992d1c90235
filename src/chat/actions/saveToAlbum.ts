import { localFiles } from '../../platform/localFiles'
import { mediaLibrary } from '../../platform/mediaLibrary'
import { mediaExtension } from './fileNames'
import { mention, PHOTOS_REFUSED, say } from './say'
import { whyNoFile } from './whyNoFile'

/** Puts the picture or video of a message into the phone's photo library. */
export async function saveToAlbum(address: string, kind: 'image' | 'video') {
  try {
    if (!(await mediaLibrary.maySave())) return say(...PHOTOS_REFUSED)
    const name = `vx_save_${Date.now()}.${mediaExtension(address, kind)}`
    // A message that is on its way still names the file on this phone.
    const isRemote = /^https?:/i.test(address)
    await mediaLibrary.save(isRemote ? await localFiles.download(address, name) : address, name)
    mention('已保存到相册')
  } catch (error) {
    say('保存失败', whyNoFile(error))
  }
}
