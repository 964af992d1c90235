import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { useBusy } from '../../../ui/useBusy'
import { SwitchRow } from '../../groups/info/InfoRow'

/** Whether what both have seen is deleted when they leave the chat. */
export function BurnSwitch({ convId }: { convId: number }) {
  const t = useT()
  const [isOn, setIsOn] = useState(false)
  const { run } = useBusy()
  const changes = useRef(0)

  useFocusEffect(
    useCallback(() => {
      const before = changes.current
      Im.groupDetail(convId).then(
        ({ group }) => {
          // An answer from before the user's change knows nothing of it.
          if (changes.current === before) setIsOn(group?.burn === true)
        },
        () => {}, // what is shown stays
      )
    }, [convId]),
  )

  const change = (burn: boolean, burnScope?: 'new' | 'all') =>
    run(async () => {
      changes.current += 1
      setIsOn(burn)
      try {
        await Im.setRetention(convId, { burn, ...(burnScope && { burnScope }) })
      } catch (error) {
        setIsOn(!burn)
        Alert.alert(t('操作失败'), humanError(error))
      }
    })

  const cancel = { text: t('取消'), style: 'cancel' } as const

  const confirmAll = () =>
    Alert.alert(t('确认销毁历史?'), t('历史消息在双方看过后也会被销毁,不可恢复。'), [
      cancel,
      { text: t('确认'), style: 'destructive', onPress: () => void change(true, 'all') },
    ])

  const chooseScope = () =>
    Alert.alert(t('开启阅后即焚'), t('开启后,离开会话时对方已看过的消息会被销毁。选择销毁范围:'), [
      { text: t('仅新消息(推荐)'), onPress: () => void change(true, 'new') },
      { text: t('包含历史消息'), style: 'destructive', onPress: confirmAll },
      cancel,
    ])

  return (
    <SwitchRow
      label="阅后即焚"
      value={isOn}
      onChange={(burn) => (burn ? chooseScope() : void change(false))}
    />
  )
}
