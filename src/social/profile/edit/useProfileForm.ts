/*
 * Holds the state of the profile form and sends it to the server. The visible form is built on
 * each render from the latest known profile with the user's entries on top, so an answer that
 * arrives late updates untouched fields without losing typed ones. Both requests go through
 * `start`, which shares one busy flag, one task name and one error text.
 */
import { useState } from 'react'
import { ApiError } from '../../../api/ApiError'
import { Social, type SocialPrivacy, type SocialProfile } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { pickFromLibrary } from '../../../media/pickFromLibrary'
import { humanError } from '../../../ui/humanError'
import { invalidate } from '../../../ui/loader'
import { useBusy } from '../../../ui/useBusy'
import { answerOf, useLoad } from '../../../ui/useLoad'
import { handleChars, isHandle } from './handleRule'

const HANDLE_TAKEN = 40901

type Form = {
  avatarUrl?: string
  handle: string
  displayName: string
  bio: string
  privacy: Required<SocialPrivacy>
  showAddress: boolean
}

/**
 * Privacy may be partial here, so changing one setting doesn't pin the other two to old values.
 */
type Entered = Partial<Omit<Form, 'privacy'>> & { privacy?: SocialPrivacy }

/**
 * Turns null into values that inputs can show. Privacy defaults come first and the profile's own
 * settings override them.
 */
const formOf = (profile: SocialProfile): Form => ({
  avatarUrl: profile.avatarUrl ?? undefined,
  handle: profile.handle,
  displayName: profile.displayName ?? '',
  bio: profile.bio ?? '',
  privacy: { dm: 'all', pnl: 'pct', holdings: 'none', ...profile.privacy },
  showAddress: profile.showAddress ?? false,
})

/**
 * Unsaved changes of the profile. All other fields are loaded again, because another phone may have changed
 * them.
 */
export function useProfileForm(shown: SocialProfile, onSaved: (profile: SocialProfile) => void) {
  const t = useT()
  const { load } = useLoad('', Social.profile)
  // Until an answer is there, the profile passed by the opener stands in.
  const profile = answerOf(load)?.profile ?? shown
  const saved = formOf(profile)
  const [entered, setEntered] = useState<Entered>({})
  // Privacy is merged separately, since a plain spread would replace the whole object with the few
  // entered keys.
  const form: Form = { ...saved, ...entered, privacy: { ...saved.privacy, ...entered.privacy } }
  const [error, setError] = useState('')
  const [task, setTask] = useState<'saving' | 'uploading'>()
  const { busy, run } = useBusy()
  const enter = (part: Entered) =>
    setEntered((current) => ({
      ...current,
      ...part,
      privacy: { ...current.privacy, ...part.privacy },
    }))

  /** Saving and uploading can't run at the same time. */
  const start = (next: 'saving' | 'uploading', work: () => Promise<void>) =>
    run(() => {
      // Set inside the callback, so error and task change only when `run` really starts the work.
      setError('')
      setTask(next)
      return work()
    })

  async function changePicture() {
    try {
      const pick = await pickFromLibrary({
        base64: true,
        quality: 0.8,
        allowsEditing: true,
        aspect: [1, 1],
      })
      if (pick.status === 'denied') {
        return setError(t('无法访问相册,请在系统设置中允许访问照片'))
      }
      // Cancelling the picker gives an empty list, and the function ends without an error.
      const [picture] = pick.status === 'ok' ? pick.assets : []
      if (!picture?.base64) return
      const data = `data:${picture.mimeType || 'image/jpeg'};base64,${picture.base64}`
      const { url } = await Social.uploadAvatar(data)
      if (url) enter({ avatarUrl: url })
    } catch (failure) {
      setError(humanError(failure))
    }
  }

  async function save() {
    const { handle, displayName, bio, ...rest } = form
    // An emptied handle counts as unchanged and isn't sent. An unchanged one isn't checked either.
    const isNewHandle = !!handle && handle !== profile.handle
    if (isNewHandle && !isHandle(handle)) {
      return setError(t('用户名只能用小写字母、数字、下划线,3–32 位'))
    }
    try {
      // Sends all fields except an unchanged handle. Name and biography are trimmed, and blank
      // ones become null.
      const response = await Social.updateProfile({
        ...rest,
        displayName: displayName.trim() || null,
        bio: bio.trim() || null,
        ...(isNewHandle && { handle }),
      })
      // Comes before `onSaved`, so the cached answers are already dropped when the opener reacts.
      for (const screen of ['profile', 'own profile']) invalidate(screen)
      onSaved(response.profile ?? profile)
    } catch (failure) {
      const { code, status } = failure instanceof ApiError ? failure : {}
      // `Number` also accepts a code that arrives as text. For errors of another class both values
      // are undefined and neither test matches.
      const isTaken = Number(code) === HANDLE_TAKEN || status === 409
      setError(isTaken ? t('该用户名已被占用,请换一个') : humanError(failure))
    }
  }

  // `isKnown` turns true when loading ends, whatever the outcome. `task` keeps its last value
  // after the work, so `busy` decides whether it is passed on.
  return {
    form,
    isKnown: load.status !== 'loading',
    error,
    task: busy ? task : undefined,
    enter,
    enterHandle: (text: string) => enter({ handle: handleChars(text) }),
    changePicture: () => start('uploading', changePicture),
    save: () => start('saving', save),
  }
}
