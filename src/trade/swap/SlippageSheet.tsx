/*
 * Offers the slippage limits from the client config as radio buttons in a sheet. It doesn't store
 * the choice: the caller passes the current value and receives the tapped one through onPick.
 * Values stay in basis points and become percentages only for display.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Sheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { centred } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { useClientConfig } from '../../wallet/config/clientConfig'

/**
 * A tap on a choice calls onPick but not onClose, so the caller has to close the sheet itself.
 */
type Props = { visible: boolean; value: number; onPick: (bps: number) => void; onClose: () => void }

/**
 * A hundred basis points are one percent: 50 gives 0.5%, 100 gives 1%.
 */
export const percentOf = (bps: number) => `${bps / 100}%`

export function SlippageSheet({ visible, value, onPick, onClose }: Props) {
  const t = useT()
  const choices = useClientConfig(({ cfg }) => cfg.swap.slippagesBps)
  return (
    <Sheet visible={visible} onClose={onClose} title={t('滑点容忍度')}>
      <View style={styles.chips}>
        {choices.map((bps) => {
          // If the current value isn't among the configured ones, no button is marked.
          const on = bps === value
          return (
            <Pressable
              key={bps}
              role="radio"
              aria-checked={on}
              onPress={() => onPick(bps)}
              style={[styles.chip, { backgroundColor: on ? tc.btnBlue : tc.inputBg }]}
            >
              <Text style={[styles.label, { color: on ? tc.onBlue : tc.text }]}>
                {percentOf(bps)}
              </Text>
            </Pressable>
          )
        })}
      </View>
      <Text style={styles.note}>
        {t('滑点越高越容易成交,但可能以较差价格成交;滑点越低越可能因价格波动失败。')}
      </Text>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: { ...centred, flexGrow: 1, minWidth: 70, height: 44, borderRadius: TR.radius.chip },
  label: { fontSize: 15, fontWeight: '700' },
  note: { fontSize: 13, lineHeight: 19, marginTop: 14, color: tc.sub },
})
