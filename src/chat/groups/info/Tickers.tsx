/*
 * Lists a group's price tokens, with a button to remove each one and a sheet to add more. The list
 * isn't copied into state: a change builds a new array and sends it whole through `patch`, and the
 * rows follow the `tickers` prop. The add button is there only while the list is shorter than
 * `MAX_TICKERS`.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GroupTicker } from '../../../api/im'
import { networkName } from '../../../chains/catalogue'
import { TokenLogo } from '../../../chains/logos/TokenLogo'
import { useT } from '../../../i18n/i18n'
import { IconButton } from '../../../ui/IconButton'
import { Rows } from '../../../ui/rows'
import { OneLine, Text } from '../../../ui/Text'
import { Touch } from '../../../ui/Touch'
import { color, inRow, S } from '../../../ui/theme'
import { TokenPickSheet } from '../../compose/TokenPickSheet'
import { addTicker, MAX_TICKERS } from '../../store/groupRecords'
import type { Patch } from './useGroupSettings'

/**
 * `patch` receives the complete new list and not a difference, so each call has to include the
 * tokens that stay.
 */
type Props = { tickers: GroupTicker[]; patch: Patch }

/** Edits the tokens whose prices are shown above the group's messages. */
export function Tickers({ tickers, patch }: Props) {
  const t = useT()
  // Only whether the sheet is open is kept here.
  const [isPicking, setIsPicking] = useState(false)

  return (
    <View style={{ gap: 6 }}>
      <Rows title={t('群代币行情')}>
        {tickers.map((ticker) => {
          const { chain, contract, symbol, logo } = ticker
          // Without a symbol the start of the contract stands in: a contract beginning with
          // 0x1234ab gives $0x1234…, six characters and an ellipsis.
          const name = `$${symbol || `${contract.slice(0, 6)}…`}`
          // The key joins chain and contract, as the same contract address can occur on two
          // chains. Removal compares objects by identity, which works because `ticker` comes from
          // the very array being filtered.
          return (
            <View key={`${chain} ${contract}`} style={styles.row}>
              <TokenLogo symbol={symbol} uri={logo} addr={contract} size={28} />
              <OneLine style={styles.name}>{name}</OneLine>
              <Text style={S.small}>{networkName(chain)}</Text>
              <IconButton
                icon="close"
                label={`${t('移除')} ${name}`}
                onPress={() => void patch({ tickers: tickers.filter((each) => each !== ticker) })}
              />
            </View>
          )
        })}
        {tickers.length < MAX_TICKERS && (
          <Touch onPress={() => setIsPicking(true)} style={styles.row}>
            <Text style={styles.add}>+ {t('添加代币')}</Text>
          </Touch>
        )}
      </Rows>
      <Text style={styles.hint}>{t('将展示在群聊顶部行情条')}</Text>
      <TokenPickSheet
        visible={isPicking}
        title="添加行情代币"
        action="添加代币"
        onClose={() => setIsPicking(false)}
        onPick={({ chain, contract, symbol, name, logo }) => {
          // Just these five fields are passed on, so anything else the picker knows about a token
          // stays out of the saved list.
          const next = addTicker(tickers, { chain, contract, symbol, name, logo })
          // Compares by identity: getting the same array back means nothing was added, and no
          // request is sent.
          if (next !== tickers) void patch({ tickers: next })
        }}
      />
    </View>
  )
}

/**
 * The negative margin pulls the hint closer to the list, reducing the gap of 6 around it to 2.
 */
const styles = StyleSheet.create({
  row: { ...inRow, minHeight: 48, gap: 10 },
  name: { flex: 1, fontSize: 15, fontWeight: '600', color: color.text },
  add: { fontSize: 15, fontWeight: '600', color: color.blueInk },
  hint: { marginTop: -4, marginBottom: 12, marginHorizontal: 4, fontSize: 12, color: color.muted },
})
