import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { ErrorText } from '../../ui/ErrorText'
import { Risks } from '../../ui/Risks'
import { OneLine, Text } from '../../ui/Text'
import { tc } from '../../ui/tradePalette'
import type { Payee } from './useRecipient'

type RowProps = {
  label: string
  children: string
  /** Shown after the value, and never truncated. */
  ending?: string
}

/** One line of the confirmation sheet. */
export function ConfirmRow({ label, children, ending }: RowProps) {
  const value = styles.value
  return (
    <View style={[styles.row, { borderBottomColor: tc.segTrack }]}>
      <Text style={{ flexGrow: 1, marginEnd: 20, fontSize: 14, color: tc.sub }}>{label}</Text>
      <OneLine fit={0.7} style={[value, { flexShrink: 1 }]}>
        {children}
      </OneLine>
      {ending && <Text style={[value, { flexShrink: 0 }]}>{ending}</Text>}
    </View>
  )
}

/** Longer addresses are split into two equal lines, so that no few characters are left over. */
const ONE_LINE = 34

type AddressProps = {
  label: string
  recipient: Pick<Payee['recipient'], 'name' | 'isFromElsewhere'>
  address: string
}

/** Shows the whole address. The ends stand out, because people compare those. */
export function ConfirmAddress({ label, recipient, address }: AddressProps) {
  const t = useT()
  const { name, isFromElsewhere } = recipient
  const ends = { color: tc.btnBlue, fontWeight: '700' } as const
  const half = Math.ceil(address.length / 2)
  return (
    <View style={styles.address}>
      <Text style={{ fontSize: 14, color: tc.sub }}>{label}</Text>
      {!!name && <OneLine style={styles.value}>{name}</OneLine>}
      <Text selectable style={{ fontSize: 14, lineHeight: 21, color: tc.text }} testID="confirm-to">
        {address.length > 12 ? (
          <>
            <Text style={ends}>{address.slice(0, 6)}</Text>
            {address.slice(6, half)}
            {address.length > ONE_LINE && '\n'}
            {address.slice(half, -6)}
            <Text style={ends}>{address.slice(-6)}</Text>
          </>
        ) : (
          address
        )}
      </Text>
      {isFromElsewhere && (
        <Text style={{ fontSize: 13, lineHeight: 19, color: tc.warnText }}>
          {t(
            '这个名字不是在这台手机上存的。有人盗用你的登录时,可能在名字后面换上自己的地址。请先向对方核对地址。',
          )}
        </Text>
      )}
    </View>
  )
}

type WarningsProps = {
  /** Chinese source texts. */
  warnings: string[]
  accepted: boolean
  onAccept: (accepted: boolean) => void
  /** Error of the last attempt. */
  error?: string
}

/**
 * The warnings with their checkbox, and the last error. They always stay visible above the button.
 */
export function ConfirmWarnings({ warnings, accepted, onAccept, error }: WarningsProps) {
  const t = useT()
  return (
    <>
      <Risks
        texts={warnings}
        tick={{
          label: t('我已知晓风险,确认收款地址无误'),
          on: accepted,
          onToggle: onAccept,
          testID: 'send-acknowledge',
        }}
      />
      <ErrorText text={error} style={{ marginTop: 12, textAlign: 'center' }} />
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingVertical: 12, borderBottomWidth: 1 },
  address: { gap: 4, paddingVertical: 12, borderBottomWidth: 1, borderBottomColor: tc.segTrack },
  value: { fontSize: 14, lineHeight: 20, fontWeight: '700', color: tc.text },
})
