/*
 * Turns disappearing messages on or off for one chat. Switching on first asks for the scope, and
 * including the history needs a second confirmation; switching off runs `change` at once.
 * Cancelling changes nothing, because `change` is the only place that calls `show` or the service.
 */
import { Im } from '../../../api/im'
import { useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { askToConfirm } from '../../../ui/dialogs'
import { SwitchRow } from '../../../ui/rows'
import { useBusy } from '../../../ui/useBusy'
import { useGroup } from '../../groups/useGroup'

/** The switch for disappearing messages, which are deleted after both people have seen them. */
export function BurnSwitch({ convId }: { convId: number }) {
  const t = useT()
  const { detail, show } = useGroup(convId, false)
  const { run } = useBusy()

  const change = (burn: boolean, burnScope?: 'new' | 'all') =>
    run(async () => {
      // Shows the new value before the request. A failure puts the opposite value back and
      // rethrows, so that `run` still learns of it.
      show({ burn })
      // Without a scope the field is left out: `change(false)` sends just `{ burn: false }`.
      await Im.setRetention(convId, { burn, ...(burnScope && { burnScope }) }).catch((error) => {
        show({ burn: !burn })
        throw error
      })
    }, '操作失败')

  async function confirmAll() {
    const message = t('历史消息在双方看过后也会被销毁,不可恢复。')
    const isSure = await askToConfirm(t('确认销毁历史?'), message, t('确认'), {
      style: 'destructive',
    })
    if (isSure) void change(true, 'all')
  }

  const chooseScope = () =>
    Alert.alert(t('开启阅后即焚'), t('开启后,离开会话时对方已看过的消息会被销毁。选择销毁范围:'), [
      { text: t('仅新消息(推荐)'), onPress: () => void change(true, 'new') },
      { text: t('包含历史消息'), style: 'destructive', onPress: () => void confirmAll() },
      { text: t('取消'), style: 'cancel' },
    ])

  return (
    <SwitchRow
      title={t('阅后即焚')}
      value={detail?.burn}
      disabled={!detail} // the current state is unknown until it has loaded
      onChange={(burn) => (burn ? chooseScope() : void change(false))}
    />
  )
}
