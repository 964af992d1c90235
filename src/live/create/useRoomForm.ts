/*
 * Holds the form's values and turns them into a request. `submit` validates first, then either
 * saves a schedule and goes back, or passes a room to `open`, which creates it and navigates
 * there. A failed check or request shows a message and leaves the form as it is.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import type { LiveJoinMode, MicMode, NewLiveRoom } from '../../api/live'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { useBusy } from '../../ui/useBusy'
import { confirmEndRoom } from '../exitRoom'
import { useLive } from '../useLive'
import { MIN_AHEAD_SEC } from './times'

const empty = {
  title: '',
  intro: '',
  announcement: '',
  micMode: 'approval' as MicMode,
  joinMode: 'public' as LiveJoinMode,
  pass: '',
  groupId: null as number | null,
  autoPost: true,
  /** The room opens later. */
  isScheduled: false,
  /** Unix seconds. */
  scheduledAt: null as number | null,
}

/**
 * Blank optional texts become undefined instead of an empty string: '  ' gives undefined, ' hi '
 * gives 'hi'.
 */
const textOf = (typed: string) => typed.trim() || undefined

/** The state of the form for a new room. */
export function useRoomForm(groupId: number | null) {
  const t = useT()
  const navigation = useNavigation()
  const { busy, run } = useBusy()
  // `groupId` sets the initial value only; a later change of the argument doesn't reach the form.
  const [form, setForm] = useState({ ...empty, groupId })

  async function submit() {
    const { micMode, joinMode, scheduledAt } = form
    const title = form.title.trim()
    // Undefined for modes without a password, so the check for '' below can fail in password mode
    // alone.
    const joinPass = joinMode === 'password' ? form.pass.trim() : undefined
    if (!title) return void showMessage(t('请输入直播标题'))
    if (joinPass === '') return void showMessage(t('请设置房间口令'))
    const plan = { title, intro: textOf(form.intro), micMode, joinMode, joinPass }

    if (form.isScheduled) {
      if (!scheduledAt) return void showMessage(t('请选择预约时间'))
      // Repeats the check of the picker, because time passes between choosing and submitting. At
      // 12:00:00, 12:00:59 is refused and 12:01:00 is accepted.
      if (scheduledAt < Date.now() / 1000 + MIN_AHEAD_SEC) {
        return void showMessage(t('预约时间需在 1 分钟之后'))
      }
      const saved = await useLive.getState().createSchedule({ ...plan, scheduledAt })
      if (!saved.isSaved)
        return void showMessage(t('预约失败,请重试'), saved.error && t(saved.error))
      void showMessage(t('预约成功'), t('到点在「直播·预告」里开播'))
      return navigation.goBack()
    }

    const newRoom = {
      ...plan,
      announcement: textOf(form.announcement),
      groupId: form.groupId ?? undefined,
      autoPost: form.autoPost && joinMode === 'public',
    }
    // Someone already hosting a room must agree to end it first. Others skip the question, and
    // declining keeps the form open.
    const isFree = useLive.getState().myRole !== 'host' || (await confirmEndRoom())
    if (isFree) await open(newRoom)
  }

  async function open(newRoom: NewLiveRoom) {
    const { code, error } = await useLive.getState().createRoom(newRoom)
    if (!code) return void showMessage(t('开播失败,请重试'), error && t(error))
    // Replaces the form by the room. Also opens it if the user has left the form meanwhile, because the
    // microphone may be on.
    navigation.goBack()
    navigation.navigate('LiveRoom', { code })
  }

  return {
    form,
    // Merges into the latest state, so two changes in a row don't overwrite each other.
    set: (change: Partial<typeof empty>) => setForm((before) => ({ ...before, ...change })),
    busy,
    submit: () => void run(submit),
  }
}
