/*
 * Lets the user try out a leverage as a draft and hands it to the caller on confirmation. The step
 * buttons and the slider write the same draft, and the largest position and the risk warning are
 * worked out from it on each render. Closing the sheet in another way leaves the caller's leverage
 * as it was.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatNumber } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Sheet } from '../../ui/Sheet'
import { Segmented } from '../../ui/segments'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow, square } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { KV } from './cells'
import { leverageSteps } from './order'
import { TradeSlider } from './TradeSlider'

/**
 * Candidate snap points for the slider. They are passed to leverageSteps together with the
 * market's cap.
 */
const STEPS = [1, 10, 25, 50, 75, 100]

type Props = {
  visible: boolean
  onClose: () => void
  leverage: number
  onChange: (leverage: number) => void
  /** The market's maximum leverage. */
  cap: number
  /**
   * USDC that can back a position. Multiplied by the draft it gives the largest size: 250 at 10x
   * shows 2500 USDC. Zero or less shows "--".
   */
  available: number
}

export function LeverageSheet({ visible, onClose, leverage, onChange, cap, available }: Props) {
  const t = useT()
  const [draft, setDraft] = useState(leverage)
  const [wasVisible, setWasVisible] = useState(visible)
  // Setting state during render makes React render again at once, before the old draft is painted.
  // The useState above reads leverage at mount only, so without this reset an abandoned draft
  // would return at the next opening. On closing, the draft is kept, so the figures don't jump
  // while the sheet goes away.
  if (visible !== wasVisible) {
    setWasVisible(visible)
    if (visible) setDraft(leverage)
  }
  // Builds one button for a neighbouring value. At a draft of 1, minus would lead to 0 and is
  // disabled; at the cap, plus is. The draft thus stays within 1 and cap.
  const step = (name: string, sign: string, next: number) => (
    <Touch
      aria-label={name}
      disabled={next < 1 || next > cap}
      onPress={() => setDraft(next)}
      style={styles.step}
    >
      <Text style={{ fontSize: 22, color: next < 1 || next > cap ? tc.sub : tc.btnBlue }}>
        {sign}
      </Text>
    </Touch>
  )

  // The warning appears from half the cap, but not below 20x: a cap of 100 gives 50, a cap of 25
  // gives 20, and a cap of 10 never reaches it. It is hidden by opacity rather than removed, so
  // the sheet keeps its height while the slider moves. The margin mode is fixed to cross, which is
  // why its onChange is empty.
  return (
    <Sheet
      visible={visible}
      onClose={onClose}
      title={t('调整杠杆')}
      cta={t('确认')}
      onCta={() => {
        onChange(draft)
        onClose()
      }}
    >
      <Segmented
        value="cross"
        onChange={() => {}}
        options={[
          { key: 'cross', label: t('全仓') },
          { key: 'isolated', label: t('逐仓'), disabled: true },
        ]}
      />
      <Text style={styles.note}>{t('当前合约为全仓模式(逐仓暂未开放)。')}</Text>
      <View style={styles.stepper}>
        {step(t('降低杠杆'), '−', draft - 1)}
        <Text testID="perp-leverage" style={styles.draft}>{`${draft}x`}</Text>
        {step(t('提高杠杆'), '+', draft + 1)}
      </View>
      <TradeSlider
        name={t('杠杆')}
        value={draft}
        onChange={setDraft}
        min={1}
        max={cap}
        snaps={leverageSteps(STEPS, cap)}
        labelOf={(step) => `${step}x`}
      />
      <KV
        label={t('该杠杆最大可开')}
        value={available > 0 ? `${formatNumber(available * draft, 0)} USDC` : '--'}
      />
      <KV label={t('保证金模式')} value={t('全仓')} />
      <View
        style={[
          styles.warning,
          { backgroundColor: tc.warnBg },
          draft < Math.max(20, cap / 2) && { opacity: 0 },
        ]}
      >
        <Icon name="warning" size={18} color={tc.warnText} />
        <Text style={styles.warningText}>
          {t('高杠杆会放大强平风险。请根据自身风险承受能力谨慎设置。')}
        </Text>
      </View>
    </Sheet>
  )
}

const styles = StyleSheet.create({
  note: { fontSize: 12, marginTop: 8, color: tc.sub },
  stepper: { ...inRow, justifyContent: 'space-between', marginVertical: 18 },
  step: { ...square(44), borderRadius: TR.radius.sm, backgroundColor: tc.stepBg },
  draft: { fontSize: 26, fontWeight: '800', fontVariant: ['tabular-nums'] },
  warning: { ...inRow, gap: 10, padding: 12, marginTop: 8, borderRadius: TR.radius.chip },
  warningText: { flex: 1, fontSize: 13, lineHeight: 18, color: tc.warnText },
})
