/*
 * Loads the followed people whenever the sheet opens, lets the user tick some and adds them to the
 * group in one request. People who are already members stay in the list, with a reason beside
 * them. The sheet doesn't close itself: it tells the caller through `onAdded`.
 */
import { useEffect, useState } from 'react'
import { FlatList } from 'react-native'
import { Im } from '../../api/im'
import type { UserBrief } from '../../api/social'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { humanError } from '../../ui/humanError'
import { Note } from '../../ui/Note'
import { Spinner } from '../../ui/ScreenFrame'
import { Sheet } from '../../ui/Sheet'
import { toast } from '../../ui/toast'
import { useBusy } from '../../ui/useBusy'
import { followedPeople } from './followedPeople'
import { INVITED } from './info/inviteResult'
import { PersonCheck } from './PersonCheck'
import { toggled } from './toggled'

type Props = {
  convId: number
  visible: boolean
  memberIds: ReadonlySet<number>
  onClose: () => void
  /**
   * Called after each successful request, even if it invited nobody.
   */
  onAdded: () => void
}

/** Takes people whom the user follows into the group. */
export function AddMembersSheet({ convId, visible, memberIds, onClose, onAdded }: Props) {
  const t = useT()
  // Undefined until the first answer, which shows the spinner; an empty array shows the note
  // instead.
  const [people, setPeople] = useState<UserBrief[]>()
  const [chosen, setChosen] = useState<number[]>([])
  const { busy, run } = useBusy()

  // If loading fails on the first opening, `people` becomes an empty array, so that the spinner
  // ends.
  useEffect(() => {
    if (!visible) return
    // Ticks from an earlier opening must not go out with the next request.
    setChosen([])
    // Those of an earlier opening serve too.
    followedPeople().then(setPeople, () => setPeople((now = []) => now))
  }, [visible])

  const add = () =>
    run(async () => {
      // A failure leaves `chosen` as it was, so the user can press the button again.
      try {
        const { invited: n } = await Im.addMembers(convId, { memberUserIds: chosen })
        if (n) toast(fmtT(t(INVITED), { n }), 4000)
        onAdded()
      } catch (error) {
        Alert.alert(t('添加失败'), humanError(error))
      }
    })

  // With three people chosen, '添加' becomes '添加 · 3'; with none it stays plain.
  const counted = (text: string) => (chosen.length ? `${text} · ${chosen.length}` : text)
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={counted(t('添加成员'))}
      cta={counted(t('添加'))}
      ctaDisabled={chosen.length === 0}
      ctaLoading={busy}
      onCta={add}
    >
      <FlatList
        data={people}
        extraData={chosen}
        keyExtractor={({ userId }) => String(userId)}
        style={{ maxHeight: 400 }}
        ListEmptyComponent={
          people ? (
            <Note text={t('还没有可添加的联系人')} />
          ) : (
            <Spinner style={{ paddingVertical: 48 }} />
          )
        }
        renderItem={({ item }) => (
          <PersonCheck
            person={item}
            isChosen={chosen.includes(item.userId)}
            reason={memberIds.has(item.userId) ? t('已在群') : undefined}
            onToggle={(userId) => setChosen((now) => toggled(now, userId))}
          />
        )}
      />
    </Sheet>
  )
}
