/*
 * Shows one chip for each paying address with its own balance, and below them the full selected
 * address, which a tap copies. The selection belongs to the draft: a chip calls `setChosenSource`,
 * and the highlight follows the draft's `from`. Only the short "copied" state is local.
 */
import * as Clipboard from 'expo-clipboard'
import { useState } from 'react'
import { Pressable, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { TR, tc } from '../../ui/tradePalette'
import { FieldLabel } from '../../ui/walletKit'
import { useBalanceFormat } from '../TotalValue'
import { sourceLabel } from './rules/source'
import type { SendDraft } from './useSendDraft'

/** Lets the user choose the paying address if the wallet has several. */
export function SourceChoice({ draft }: { draft: SendDraft }) {
  const t = useT()
  const formatHeld = useBalanceFormat()
  const [copied, setCopied] = useState(false)
  const { sources, from, setChosenSource, availableOf, limits } = draft
  // This return must stay below the hooks, because React needs the same hooks in the same order on
  // every render.
  if (sources.length < 2) return null

  const copy = async () => {
    try {
      await Clipboard.setStringAsync(from)
    } catch {
      // Returning here keeps the label from claiming a copy that failed.
      return // the user can still select the text
    }
    setCopied(true)
    // Brings the copy label back after 1.5 seconds.
    setTimeout(() => setCopied(false), 1500)
  }

  return (
    <View>
      <FieldLabel>{t('来源地址')}</FieldLabel>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 8 }}>
        {sources.map((source) => {
          // Compares with `from`, not with the last tap, so a chip is also marked when the draft
          // chose the address itself.
          const on = source.address === from
          return (
            <Pressable
              key={source.address}
              onPress={() => setChosenSource(source.address)}
              role="radio"
              aria-checked={on}
              style={{
                paddingHorizontal: 12,
                paddingVertical: 7,
                borderRadius: TR.radius.chip,
                backgroundColor: on ? tc.btnBlue : tc.chipBg,
              }}
            >
              <Text style={{ fontSize: 13, color: on ? tc.onBlue : tc.chipText }}>
                {`${sourceLabel(source)} · ${formatHeld(availableOf(source))} ${limits.symbol}`}
              </Text>
            </Pressable>
          )
        })}
      </View>
      <Touch onPress={() => void copy()} style={{ marginTop: 8 }}>
        <Text selectable style={{ fontSize: 12, color: tc.sub }}>
          {from}
        </Text>
        <Text style={{ fontSize: 12, color: tc.btnBlue }}>{t(copied ? '已复制' : '点击复制')}</Text>
      </Touch>
    </View>
  )
}
