/*
 * Shows the buy and sell buttons and opens the order sheet for the chosen side. Both buttons go
 * through `trade`, which first checks that the wallet can act on the token's chain. `useOpened`
 * keeps the chosen side and the sheet's visibility.
 */
import { View } from 'react-native'
import { useSession } from '../../account/session'
import { addressOn } from '../../chains/addressOn'
import { useT } from '../../i18n/i18n'
import { GradientButton } from '../../ui/walletKit'
import { bar } from '../perp/ContractBar'
import { useOpened } from '../useOpened'
import { OrderSheet } from './OrderSheet'
import type { Side } from './spotOrder'
import type { TradeTarget } from './tokenTarget'
import type { TokenPage } from './useTokenPage'

type Props = { target: TradeTarget; page: TokenPage }

/** The buttons to buy and sell at the bottom of a token's page. */
export function TradeBar({ target, page }: Props) {
  const t = useT()
  const wallet = useSession((session) => session.wallet)
  const openOnboarding = useSession((session) => session.openOnboarding)
  const { opened, open, close } = useOpened<Side>()
  // A wallet without an address on this chain is treated like no wallet at all: the tap leads to
  // onboarding instead of the sheet.
  const trade = (side: Side) =>
    addressOn(wallet, target.chain) ? open(side) : openOnboarding('create')

  // Visibility is separate from `opened`, so the sheet can stay mounted while it is hidden. A new
  // `opened.number` changes the key, which makes React discard the old sheet's state and apply
  // `initialSide` afresh.
  return (
    <View style={[bar, { flexDirection: 'row', gap: 10 }]}>
      <GradientButton
        label={t('买入')}
        tone="buy"
        onPress={() => trade('buy')}
        style={{ flex: 1 }}
      />
      <GradientButton
        label={t('卖出')}
        tone="sell"
        onPress={() => trade('sell')}
        style={{ flex: 1 }}
      />
      {opened && (
        <OrderSheet
          key={opened.number}
          visible={opened.visible}
          onClose={close}
          target={target}
          initialSide={opened.subject}
          page={page}
        />
      )}
    </View>
  )
}
