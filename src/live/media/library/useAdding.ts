/*
 * Runs one adding step at a time and exposes its progress, a cancel function and ways to add by
 * link, from a file or from the photo library. Each way goes through add, which asks about the
 * rights, runs the step, passes the new item to the caller and shows errors. File and photo flows
 * are also kept in a ref, so that cancel can reach them.
 */
import { useEffect, useRef, useState } from 'react'
import { Live, type MediaItem, type MediaKind, type PlayerConfig } from '../../../api/live'
import { useT } from '../../../i18n/i18n'
import { askToConfirm, showMessage } from '../../../ui/dialogs'
import { playerErrText } from '../playerErrText'
import { addByUrl } from './addByUrl'
import { errKeyOf } from './MediaFlowError'
import { pickAndUpload } from './pickAndUpload'
import { pickVideoFromPhotosAndUpload } from './pickVideoFromPhotosAndUpload'
import type { Flow } from './startFlow'

/** The running step, with its progress from 0 to 1. Only steps with progress can be cancelled. */
export type Work = { text: string; part?: number }

/** Adds media to the user's library, one at a time. */
export function useAdding(onAdded: (item: MediaItem) => Promise<void>) {
  const t = useT()
  const [progress, setProgress] = useState<Work | null>(null)
  const running = useRef<Flow<MediaItem> | null>(null)
  // A ref changes at once, so a second tap is turned away even before the next render.
  const isBusy = useRef(false)
  const hasLeft = useRef(false)
  useEffect(() => {
    // React may run the effect again after its cleanup, as Strict Mode does in development;
    // without this line the hook would then stay silent about results and errors.
    hasLeft.current = false
    return () => {
      hasLeft.current = true
    }
  }, [])

  async function add(start: () => Promise<MediaItem | null>): Promise<boolean> {
    if (isBusy.current) return false
    isBusy.current = true
    try {
      // Null stands for rights that were not confirmed, a cancel or nothing picked; none of these
      // shows a message.
      const item = (await hasRights(t)) ? await start() : null
      // Users who have left the room find it in the library.
      if (item && !hasLeft.current) await onAdded(item)
      return !!item
    } catch (error) {
      if (!hasLeft.current) void showMessage(t('添加失败'), playerErrText(errKeyOf(error), t))
      return false
    } finally {
      isBusy.current = false
      running.current = null
      setProgress(null)
    }
  }

  const track = (flow: Flow<MediaItem>) => {
    running.current = flow
    return flow.promise
  }
  const converting = (done: number, total: number) =>
    setProgress({ text: `${t('正在处理文档')} ${done}/${total}` })
  const uploading = (part = 0) => setProgress({ text: t('正在上传'), part })

  return {
    progress,
    // Does nothing for a link, whose step is not kept in the ref.
    cancel: () => running.current?.cancel(),

    /** Returns whether it was added. */
    addLink: (kind: MediaKind, link: string) =>
      add(() => {
        setProgress({ text: t('正在检查链接') })
        return addByUrl(kind, link, converting)
      }),

    addFile: (kind: MediaKind) =>
      add(() => {
        uploading()
        return track(pickAndUpload(kind, { onProgress: uploading, onConvert: converting }))
      }),

    addFromPhotos: (limits: PlayerConfig['limits']) =>
      add(() =>
        track(
          pickVideoFromPhotosAndUpload(
            {
              onCompress: (part) => setProgress({ text: t('正在压缩视频'), part }),
              onUploadStart: uploading,
              onProgress: uploading,
            },
            limits,
          ),
        ),
      ),
  }
}

/** Asks once whether the user has the rights to the media. */
async function hasRights(t: (text: string) => string): Promise<boolean> {
  // If the consent cannot be read, the user is asked as if there were none.
  const consent = await Live.mediaConsent().catch(() => null)
  if (consent?.agreed) return true
  const isConfirmed = await askToConfirm(
    t('确认播放权利'),
    t(
      '请确认你拥有所添加内容的播放权利,不会播放侵权或违规内容。违规内容会被下架,账号可能受到限制。',
    ),
    t('我确认'),
  )
  // If saving the consent fails, the error reaches add, and nothing is added.
  if (isConfirmed) await Live.mediaAgree()
  return isConfirmed
}
