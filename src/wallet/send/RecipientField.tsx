import { StyleSheet, View } from 'react-native'
import { isEvmChain } from '../../chains/catalogue'
import { useT } from '../../i18n/i18n'
import { Icon } from '../../ui/Icon'
import { Text } from '../../ui/Text'
import { useTradeColors } from '../../ui/tradePalette'
import { AddressInput } from './AddressInput'
import { memoWarning } from './rules/recipient'
import type { SendDraft } from './useSendDraft'

export function RecipientField({ draft, scanAtOnce }: { draft: SendDraft; scanAtOnce: boolean }) {
  const t = useT()
  const tc = useTradeColors()
  const { chain } = draft.asset
  const memo = memoWarning(chain)

  return (
    <View>
      <AddressInput
        chain={chain}
        value={draft.to}
        onChange={draft.setTo}
        onBlur={draft.touch}
        scanAtOnce={scanAtOnce}
        placeholder={t(
          isEvmChain(chain) ? '0x... 或选择联系人(完整地址)' : '输入收款地址或选择联系人(完整地址)',
        )}
      />
      {memo && <Text style={[styles.line, { color: tc.warnText }]}>{t(memo)}</Text>}
      <Verdict draft={draft} />
    </View>
  )
}

function Verdict({ draft }: { draft: SendDraft }) {
  const t = useT()
  const tc = useTradeColors()
  const { shownFormatError, deviceRisk, addressPasses } = draft
  const problem = shownFormatError ?? (deviceRisk.block && t(deviceRisk.block))
  if (problem) return <Text style={[styles.line, { color: tc.sell }]}>{problem}</Text>
  if (deviceRisk.warn) {
    return <Text style={[styles.line, { color: tc.warnText }]}>{t(deviceRisk.warn)}</Text>
  }
  if (!addressPasses) return null
  return (
    <View style={[styles.line, { flexDirection: 'row', alignItems: 'center', gap: 5 }]}>
      <Icon name="check" size={14} color={tc.buy} />
      <Text style={{ fontSize: 13, color: tc.buy }}>{t('地址格式校验通过')}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: 8, fontSize: 13, lineHeight: 19 },
})
