/*
 * Gets photos, videos and documents from the device and passes them to the chat store for sending.
 * Photos take two steps: picking or taking one returns its uri, and sendPhoto later receives the
 * edited picture. Videos and files are checked for size and sent in a single call.
 */
import { Im } from '../../api/im'
import { sessionGuard } from '../../api/sessionGuard'
import { pickFromLibrary } from '../../media/pickFromLibrary'
import { localFiles } from '../../platform/localFiles'
import { pickDocument, takePicture } from '../../platform/pickers'
import { videoThumbnail } from '../../platform/videoThumbnail'
import { showMessage } from '../../ui/dialogs'
import { PHOTOS_REFUSED } from '../actions/alerts'
import { useChat } from '../store/useChat'
import { changePicture, type Picture } from './pictures'

/**
 * Limits in bytes, so 25 MB is 26,214,400. The messages below repeat the numbers as text and must
 * change with them.
 */
const MB = 1024 * 1024
const LARGEST_VIDEO = 25 * MB
const LARGEST_FILE = 20 * MB
const LARGEST_PHOTO_WIDTH = 1600

/** Picks a photo to edit before sending. */
export async function pickPhoto(): Promise<string | undefined> {
  const result = await pickFromLibrary({ mediaType: 'photo' })
  if (result.status === 'denied') void showMessage(...PHOTOS_REFUSED)
  return result.status === 'ok' ? result.assets[0]?.uri : undefined
}

/**
 * No result at all is treated as a refused permission and shows the message. A result without
 * assets returns undefined silently.
 */
export async function takePhoto(): Promise<string | undefined> {
  const result = await takePicture({ quality: 1 })
  if (result) return result.assets?.[0]?.uri
  void showMessage('需要相机权限', '请在系统设置里开启相机')
  return undefined
}

/**
 * Shrinking is optional: if it fails, the edited picture is sent at its full size.
 */
export async function sendPhoto(convId: number, edited: Picture) {
  const shrunk = await shrink(edited).catch(() => edited)
  await useChat.getState().sendImage(convId, shrunk.uri, edited.width, edited.height)
}

/**
 * The minimum prevents enlarging: a width of 4000 becomes 1600, while 900 stays 900. The editor
 * reports unreadable pictures as 1 by 1, which is why such a width is not used.
 */
const shrink = ({ uri, width }: Picture) =>
  changePicture(
    uri,
    // Without known dimensions the picture is not resized.
    (context) =>
      width > 1 ? context.resize({ width: Math.min(width, LARGEST_PHOTO_WIDTH) }) : context,
    0.8,
  )

export async function pickVideo(convId: number) {
  const result = await pickFromLibrary({ mediaType: 'video' })
  if (result.status === 'denied') return void showMessage(...PHOTOS_REFUSED)
  const video = result.status === 'ok' ? result.assets[0] : undefined
  if (!video?.uri) return
  // Asks the file system only if the picker gives no size. A size that remains unknown counts as 0
  // and passes the limit.
  const size = video.fileSize ?? (await localFiles.sizeOf(video.uri).catch(() => null)) ?? 0
  if (size > LARGEST_VIDEO) return void showMessage('视频太大', '请选择 25MB 以内的视频')
  const { uri, duration = 0, width: w, height: h } = video
  // Must be created before the upload, during which the user may switch accounts.
  const isSameSession = sessionGuard()
  const thumb = await uploadPoster(uri)
  if (!isSameSession()) return // another account must not send it
  await useChat.getState().sendVideo(convId, uri, { dur: duration, w, h, thumb })
}

/** Creates the thumbnail of a video. If that fails, the video is sent without one. */
const uploadPoster = (videoUri: string) =>
  videoThumbnail(videoUri, 1000)
    .then((file) => Im.uploadFile(file, { kind: 'image', mime: 'image/jpeg' }))
    .then(
      ({ url }) => url,
      () => undefined,
    )

export async function pickFile(convId: number) {
  const { assets } = await pickDocument({ copyToCacheDirectory: true, base64: false })
  const file = assets?.[0]
  if (!file) return
  // Only a reported size of 0 is refused here. A missing size becomes 0 further down and goes on.
  if (file.size === 0) return void showMessage('发送失败', '文件无法读取,请换一个')
  const { uri, name, size = 0, mimeType = '' } = file
  if (size > LARGEST_FILE) return void showMessage('文件太大', '请选择 20MB 以内的文件')
  await useChat.getState().sendFile(convId, uri, { name, size, mime: mimeType })
}
