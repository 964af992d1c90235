import { useNavigation } from '@react-navigation/native'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { requireLogin } from '../../account/requireLogin'
import { whenCanInterrupt } from '../../account/useCanInterrupt'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { confirmEndRoom } from '../exitRoom'
import type { Entry } from '../store/state'
import { useIsCurrentRoom, useLive } from '../useLive'
import { getLiveVoice } from '../voice/voiceEngine'

const REFUSALS = {
  kicked: '你已被房主移出该房间,暂时无法再次进入',
  ended: '该直播已结束',
  apart: '你无法进入这个直播间。如果你屏蔽了房主,请先解除屏蔽。',
  not_found: '房间不存在,请检查房间号',
}
const isRefusal = (entry: Entry): entry is keyof typeof REFUSALS => String(entry) in REFUSALS

/**
 * Joins the room, and closes its screen as soon as the user is no longer in it, even if another
 * screen is on top.
 */
export function useVisit(code: string) {
  const t = useT()
  const close = useClose()
  const [passAsked, setPassAsked] = useState(false)
  const isJoined = useIsCurrentRoom(code)
  const wasJoined = useRef(false)

  const refuse = (reason: string) => {
    close.closeThen(() => void showMessage(t('无法进入'), t(reason)))
  }

  const start = useEffectEvent(async () => {
    if (!requireLogin()) return close.now()
    const { room, myRole } = useLive.getState()
    const isHostElsewhere = myRole === 'host' && room?.code !== code
    if (isHostElsewhere && !(await confirmEndRoom())) return close.now()
    await enter()
  })
  // Waits while the user writes down the recovery code.
  useEffect(() => whenCanInterrupt(start), [])

  useEffect(() => {
    if (isJoined) return
    getLiveVoice().setSilent('elsewhere', true)
    return () => getLiveVoice().setSilent('elsewhere', false)
  }, [isJoined])

  async function enter() {
    const entry = await useLive.getState().openRoom(code)
    if (entry === 'need_pass') setPassAsked(true)
    else if (entry !== true) refuse(isRefusal(entry) ? REFUSALS[entry] : '进入房间失败,请稍后重试')
  }

  const follow = useEffectEvent((joined: boolean) => {
    if (!joined && wasJoined.current) close.now()
    wasJoined.current = joined
  })
  useEffect(() => follow(isJoined), [isJoined])

  return {
    isJoined,
    passAsked,
    /** Resolves when the room is joined or the password was refused. */
    async enterWith(pass: string) {
      const entry = await useLive.getState().openRoom(code, pass)
      if (entry === true) return setPassAsked(false)
      if (isRefusal(entry)) {
        setPassAsked(false)
        return refuse(REFUSALS[entry])
      }
      const isWrong = entry === 'need_pass'
      void showMessage(
        t(isWrong ? '口令不正确' : '无法进入'),
        t(isWrong ? '请重新输入进入口令' : '进入房间失败,请稍后重试'),
      )
    },
    /** Leaves the room, or cancels joining it. */
    leave() {
      void useLive.getState().leaveRoom(code)
      close.now()
    },
  }
}

/** Closes this screen once. */
function useClose() {
  const navigation = useNavigation()
  const isOpen = useRef(true)
  useEffect(
    () => () => {
      isOpen.current = false
    },
    [],
  )

  /** Calls `next` only if the user still sees this screen. */
  const closeThen = (next: () => void) => {
    if (!isOpen.current) return
    isOpen.current = false
    const isVisible = navigation.isFocused()
    navigation.goBack()
    if (isVisible) next()
  }
  return { now: () => closeThen(() => {}), closeThen }
}
