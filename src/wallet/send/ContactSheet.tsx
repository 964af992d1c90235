/*
 * Lists the saved contacts that fit the chain's family and hands the tapped address to the caller.
 * The book is loaded outside and passed in; the sheet filters it and asks for a reload each time
 * it opens. The caller controls visibility.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { getChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { EmptyState, LoadState } from '../../ui/EmptyState'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { tc } from '../../ui/tradePalette'
import { answerOf } from '../../ui/useLoad'
import { AddressText } from '../AddressText'
import type { Payee } from './useRecipient'

type Props = {
  visible: boolean
  book: Payee['recipient']['book']
  chain: string
  /**
   * Only reports the address. The caller has to close the sheet.
   */
  onPick: (address: string) => void
  onClose: () => void
}

/** Shows the contacts of the chosen chain's family. */
export function ContactSheet({ visible, book, chain, onPick, onClose }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const { load, retry } = book
  // Unknown chains and contacts without a family both count as EVM, so the two defaults must stay
  // equal. Without an answer, matching is undefined and the load state is shown; an empty array
  // means that no contact fits and shows the empty state.
  const family = getChain(chain)?.family ?? 'EVM'
  const matching = answerOf(load)?.filter((contact) => (contact.chain_family ?? 'EVM') === family)

  // Depends on visible alone, so that a new retry function doesn't cause another load.
  useEffect(() => {
    if (visible) void retry() // another phone may have added one
  }, [visible])

  return (
    <Sheet visible={visible} onClose={onClose} title={t('地址簿')} scroll>
      {!matching && <LoadState load={load} onRetry={() => void retry()} />}
      {matching?.length === 0 && (
        <EmptyState
          text={t('暂无联系人')}
          action={t('添加联系人')}
          onPress={() => {
            // Navigating alone would leave the caller's visible flag set.
            onClose()
            navigate('Contacts', { address: '', family })
          }}
        />
      )}
      {matching?.map((contact) => (
        <Touch
          key={contact.id}
          onPress={() => onPick(contact.address)}
          style={{ paddingVertical: 12, borderBottomWidth: 1, borderBottomColor: tc.segTrack }}
        >
          <Text style={{ fontSize: 15, fontWeight: '600', color: tc.text }}>
            {contact.label || contact.name || t('(未命名)')}
          </Text>
          <AddressText
            address={contact.address}
            style={{ fontSize: 13, marginTop: 3, color: tc.sub }}
          />
        </Touch>
      ))}
    </Sheet>
  )
}
