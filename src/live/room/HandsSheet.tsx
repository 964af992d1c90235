/*
 * Lists the members who have raised their hand, with a button to reject and one to approve each
 * request. Both call the store's `decideHand` and differ only in the decision they pass. No row is
 * removed here: the title's count and the list follow the store's `hands`.
 */
import { useT } from '../../i18n/i18n'
import { Note } from '../../ui/Note'
import { PillButton } from '../../ui/PillButton'
import { Sheet } from '../../ui/Sheet'
import { useLive } from '../useLive'
import { MemberRow } from './MemberRow'
import { useAttempt } from './useAttempt'

/** Who would like to speak. */
export function HandsSheet({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useT()
  // Receives the promise of the decision, so the press handler itself doesn't wait for the result.
  const attempt = useAttempt()
  const hands = useLive((live) => live.hands)
  const decideHand = useLive((live) => live.decideHand)
  return (
    <Sheet visible={visible} onClose={onClose} title={`${t('举手申请')} (${hands.length})`} scroll>
      {hands.length === 0 && <Note text={t('暂无申请')} />}
      {hands.map((member) => (
        <MemberRow key={member.userId} member={member}>
          <PillButton
            quiet
            label={t('拒绝')}
            onPress={() => void attempt(decideHand(member.userId, 'reject'))}
          />
          <PillButton
            label={t('同意')}
            onPress={() => void attempt(decideHand(member.userId, 'approve'))}
          />
        </MemberRow>
      ))}
    </Sheet>
  )
}
