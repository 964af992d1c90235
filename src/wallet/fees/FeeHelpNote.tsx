import { type StyleProp, type TextStyle, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { sponsorshipHint } from '../send/rules/sponsorship'
import { FeeCoinNotice } from './FeeCoinNotice'
import type { FeeHelp } from './feeHelp'

type Props = {
  chain: string
  /** Undefined while loading. */
  help?: FeeHelp
  /** The text if the wallet pays the fee itself. */
  children: string
  style: StyleProp<TextStyle>
  onLeave: () => void
}

/** Says who pays the network fee, and how to get the coin if nobody can. */
export function FeeHelpNote({ chain, help, children, style, onLeave }: Props) {
  const t = useT()
  if (help?.payer === 'nobody') {
    return (
      <View style={{ marginTop: 10 }}>
        <FeeCoinNotice chain={chain} {...help} onLeave={onLeave} />
      </View>
    )
  }
  const sponsored = help?.payer === 'service'
  return (
    <Text style={style}>
      {(sponsored && sponsorshipHint({ enabled: true }, help.quote, false, t)) || children}
    </Text>
  )
}
