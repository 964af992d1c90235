import { useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useSession } from '../../account/session'
import { useT } from '../../i18n/i18n'
import { Modal } from '../../platform/Modal'
import { Avatar } from '../../ui/Avatar'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { TR, useTradeColors } from '../../ui/tradePalette'

/** Names the active wallet; with several wallets a tap offers the others. */
export function WalletPicker() {
  const t = useT()
  const tc = useTradeColors()
  const { bottom } = useSafeAreaInsets()
  const active = useSession((session) => session.wallet)
  const wallets = useSession((session) => session.wallets)
  const [isOpen, setIsOpen] = useState(false)
  if (!active) return null

  const hasChoice = wallets.length > 1
  const close = () => setIsOpen(false)

  function pick(walletId: number) {
    void useSession.getState().switchWallet(walletId)
    close()
  }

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
        <Text numberOfLines={1} style={[styles.chipText, { color: tc.text }]}>
          {active.label || t('钱包')}
        </Text>
        {hasChoice && <Icon name="chevron-down" size={14} color={tc.sub} />}
      </Pressable>

      <Modal visible={isOpen} transparent animationType="fade" onRequestClose={close}>
        <Pressable tabIndex={-1} onPress={close} style={styles.backdrop}>
          <View style={[styles.sheet, { backgroundColor: tc.sheetBg, paddingBottom: bottom + 16 }]}>
            <Text role="heading" style={[styles.title, { color: tc.text }]}>
              {t('选择钱包')}
            </Text>
            <ScrollView style={styles.list}>
              {wallets.map(({ id, label }) => (
                <Pressable
                  key={id}
                  role="button"
                  aria-selected={id === active.id}
                  onPress={() => pick(id)}
                  style={({ pressed }) => [styles.row, pressed && { opacity: 0.7 }]}
                >
                  <Avatar colored seed={String(id)} size={32} />
                  <Text numberOfLines={1} style={[styles.name, { color: tc.text }]}>
                    {label || `${t('钱包')} ${id}`}
                  </Text>
                  {id === active.id && (
                    <Icon name="check" size={20} color={tc.btnBlue} strokeWidth={2.5} />
                  )}
                </Pressable>
              ))}
            </ScrollView>
          </View>
        </Pressable>
      </Modal>
    </>
  )
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 8,
    maxWidth: '100%',
    height: 36,
    borderRadius: 18,
    paddingHorizontal: 12,
  },
  chipText: { flexShrink: 1, fontSize: 14, fontWeight: '700' },
  backdrop: { flex: 1, justifyContent: 'flex-end', backgroundColor: 'rgba(8,16,32,0.45)' },
  sheet: {
    borderTopLeftRadius: TR.radius.sheet,
    borderTopRightRadius: TR.radius.sheet,
    paddingTop: 20,
    paddingHorizontal: 20,
  },
  title: { fontSize: 20, fontWeight: '800', marginBottom: 8 },
  list: { maxHeight: 360 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56 },
  name: { flex: 1, fontSize: 16, fontWeight: '600' },
})
