import { type StyleProp, type TextStyle, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { sponsorshipHint } from '../send/rules/sponsorship'
import { FeeCoinNotice } from './FeeCoinNotice'
import type { FeeHelp } from './feeHelp'

type Props = {
  chain: string
  /** Undefined until it is known. */
  help?: FeeHelp
  /** What to say where the wallet pays itself. */
  children: string
  style: StyleProp<TextStyle>
  onLeave: () => void
}

/** Who pays the network fee; where nobody can, the way on. */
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
