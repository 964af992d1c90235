import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import type { WalletRecord } from '../../account/session'
import { comparableAddress } from '../../format/shortAddress'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useWalletUI } from '../../ui/walletKit'

type Props = {
  wallets: readonly WalletRecord[]
  selectedId?: number
  onPick: (walletId: number) => void
}

/** The current wallet as one line that unfolds into the others. */
export function WalletChoice({ wallets, selectedId, onPick }: Props) {
  const [isOpen, setIsOpen] = useState(false)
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

type LineProps = { wallet: WalletRecord; mark?: 'up' | 'down'; onPress: () => void }

function WalletLine({ wallet, mark, onPress }: LineProps) {
  const t = useT()
  const { tc } = useWalletUI()
  const address = wallet.addresses?.EVM
  return (
    <Pressable
      role="button"
      aria-expanded={mark && mark === 'up'}
      onPress={onPress}
      style={({ pressed }) => [styles.line, pressed && { opacity: 0.7 }]}
    >
      <View style={[styles.badge, { backgroundColor: tc.chipBg }]}>
        <Text style={[styles.letter, { color: tc.chipText }]}>
          {([...(wallet.label || 'W')][0] ?? 'W').toUpperCase()}
        </Text>
      </View>
      <View style={styles.names}>
        <Text numberOfLines={1} style={[styles.name, { color: tc.text }]}>
          {wallet.label || `${t('钱包')} ${wallet.id}`}
        </Text>
        {!!address && (
          <Text style={[styles.address, { color: tc.sub }]}>{comparableAddress(address)}</Text>
        )}
      </View>
      {mark && (
        <View style={mark === 'up' && styles.turned}>
          <Icon name="chevron-down" size={18} color={tc.faint} />
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 58,
    paddingHorizontal: 10,
    paddingVertical: 8,
  },
  badge: {
    width: 34,
    height: 34,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
  },
  letter: { fontSize: 15, fontWeight: '700' },
  names: { flex: 1, minWidth: 0, gap: 2 },
  name: { fontSize: 16, fontWeight: '600' },
  address: { fontSize: 12 },
  turned: { transform: [{ rotate: '180deg' }] },
})
