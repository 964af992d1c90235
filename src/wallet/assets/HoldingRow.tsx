/*
 * Draws one line of the holdings list: logo, symbol, network label, worth and amount. A press
 * hands the whole group back through onOpen. The component is memoised with its own comparison,
 * which looks at the breakdown rows by reference, so a newly built group around the same row
 * objects does not draw again.
 */
import { memo } from 'react'
import { dispSym } from '../../chains/catalogue'
import { TokenLogo } from '../../chains/logos/TokenLogo'
import { useChain } from '../../chains/useChains'
import { fmtT, useT } from '../../i18n/i18n'
import { ItemRow, ruled } from '../../ui/ItemRow'
import { UnverifiedTag } from '../UnverifiedTag'
import { Worth } from '../Worth'
import { amountText, worthText } from './amountText'
import type { HoldingGroup } from './holdingGroups'

type Props = { group: HoldingGroup; last: boolean; onOpen: (group: HoldingGroup) => void }

/** Compares the rows, because each balance change creates new groups from mostly the same rows. */
function isSame(before: Props, now: Props) {
  // Symbol, verified flag and totals all derive from these rows, so they need no comparison of
  // their own. This holds only while a changed balance arrives as a new row object; a row changed
  // in place would leave the old figures on screen.
  const [old, rows] = [before.group.breakdown, now.group.breakdown]
  return (
    before.last === now.last &&
    before.onOpen === now.onOpen &&
    old.length === rows.length &&
    old.every((row, index) => row === rows[index])
  )
}

export const HoldingRow = memo(function HoldingRow({ group, last, onOpen }: Props) {
  const t = useT()
  const { symbol, verified, breakdown, totalRaw, totalUsd } = group
  const [first] = breakdown
  // Only a group with exactly one row gets a chain badge and a network name. With three rows this
  // is undefined and the label counts them: "3 条链".
  const single = breakdown.length === 1 ? first : undefined
  const chain = useChain(single?.chain)
  const networkLabel = single
    ? (chain?.name ?? single.chain)
    : fmtT(t('{n} 条链'), { n: breakdown.length })

  // An unverified token shows its amount without the symbol, and trimEnd removes the space left
  // behind.
  return (
    <ItemRow
      role="button"
      style={{ ...ruled, borderBottomWidth: last ? 0 : 1 }}
      onPress={() => onOpen(group)}
      testID={`holding-${symbol}`}
      face={
        <TokenLogo
          symbol={symbol}
          verified={verified}
          uri={first?.logoUrl}
          chainKey={single?.chain}
          size={40}
        />
      }
      title={dispSym(symbol)}
      marks={!verified && <UnverifiedTag />}
      about={networkLabel}
    >
      <Worth
        figure={worthText(totalRaw, totalUsd)}
        detail={`${amountText(totalRaw, symbol)} ${verified ? dispSym(symbol) : ''}`.trimEnd()}
      />
    </ItemRow>
  )
}, isSame)
