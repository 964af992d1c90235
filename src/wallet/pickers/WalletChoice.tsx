/*
 * Lets the user choose one wallet from a list that folds in place. The row on top stands for the
 * current wallet and toggles the others; a tap on one of those reports its id and folds the list
 * again. Only the open state is kept here, so the row on top changes once the caller passes a new
 * `selectedId`.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { WalletRecord } from '../../account/session'
import { comparableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { tc } from '../../ui/tradePalette'
import { ChoiceRow } from './TopPanel'

type Props = {
  wallets: readonly WalletRecord[]
  selectedId?: number
  onPick: (walletId: number) => void
}

/** Shows the current wallet, and the others when expanded. */
export function WalletChoice({ wallets, selectedId, onPick }: Props) {
  const [isOpen, setIsOpen] = useState(false)
  // Falls back to the first wallet if no id matches, for example before a choice was made. An
  // empty list shows nothing.
  const shown = wallets.find(({ id }) => id === selectedId) ?? wallets[0]
  if (!shown) return null
  return (
    <>
      <WalletLine wallet={shown} mark={isOpen ? 'up' : 'down'} onPress={() => setIsOpen(!isOpen)} />
      {isOpen &&
        wallets
          .filter((wallet) => wallet !== shown)
          .map((wallet) => (
            <WalletLine
              key={wallet.id}
              wallet={wallet}
              onPress={() => {
                onPick(wallet.id)
                setIsOpen(false)
              }}
            />
          ))}
    </>
  )
}

/**
 * Only the row of the current wallet has a `mark`; the others get neither a chevron nor an
 * expanded state.
 */
type LineProps = { wallet: WalletRecord; mark?: 'up' | 'down'; onPress: () => void }

function WalletLine({ wallet, mark, onPress }: LineProps) {
  const t = useT()
  const address = wallet.addresses?.EVM
  return (
    <ChoiceRow
      aria-expanded={mark && mark === 'up'}
      onPress={onPress}
      face={<Avatar colored seed={String(wallet.id)} size={34} />}
      title={wallet.label || `${t('钱包')} ${wallet.id}`}
      about={address && comparableAddress(address)}
    >
      {mark && (
        <View style={mark === 'up' && styles.turned}>
          <Icon name="chevron-down" size={18} color={tc.faint} />
        </View>
      )}
    </ChoiceRow>
  )
}

const styles = StyleSheet.create({
  turned: { transform: [{ rotate: '180deg' }] },
})
