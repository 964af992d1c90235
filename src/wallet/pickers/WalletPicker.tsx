/*
 * Shows the session's active wallet as a chip, and switches the whole session to another wallet
 * from a sheet. Both the list and the switch go through the session store, so the caller passes
 * nothing in and gets nothing back. Only whether the sheet is open is local.
 */
import { useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { Avatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { OneLine } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { ChoiceRow } from './TopPanel'

/** Shows the active wallet. With several wallets, a tap lists the others. */
export function WalletPicker() {
  const t = useT()
  const active = useSession((session) => session.wallet)
  const wallets = useSession((session) => session.wallets)
  const [isOpen, setIsOpen] = useState(false)
  // Has to stay below the hooks, which must run in the same order on every render.
  if (!active) return null

  // A single wallet leaves nothing to choose: the chip then loses its button role, its chevron and
  // its tap.
  const hasChoice = wallets.length > 1
  const close = () => setIsOpen(false)

  return (
    <>
      <Pressable
        role={hasChoice ? 'button' : undefined}
        disabled={!hasChoice}
        onPress={() => setIsOpen(true)}
        style={({ pressed }) => [
          styles.chip,
          { backgroundColor: tc.surface },
          pressed && { opacity: 0.8 },
        ]}
      >
        <Avatar colored seed={String(active.id)} size={20} />
        <OneLine style={styles.chipText}>{active.label || t('钱包')}</OneLine>
        {hasChoice && <Icon name="chevron-down" size={14} color={tc.sub} />}
      </Pressable>

      <Sheet visible={isOpen} onClose={close} title={t('选择钱包')} scroll>
        {wallets.map(({ id, label }) => (
          <ChoiceRow
            key={id}
            face={<Avatar colored seed={String(id)} size={32} />}
            title={label || `${t('钱包')} ${id}`}
            isSelected={id === active.id}
            onPress={() => {
              // The sheet closes without waiting for the switch; the chip follows when the
              // session's wallet changes.
              void useSession.getState().switchWallet(id)
              close()
            }}
          />
        ))}
      </Sheet>
    </>
  )
}

const styles = StyleSheet.create({
  chip: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 8,
    maxWidth: '100%',
    height: 36,
    borderRadius: 18,
    paddingHorizontal: 12,
  },
  chipText: { flexShrink: 1, fontSize: 14, fontWeight: '700', color: tc.text },
})
