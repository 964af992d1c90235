import { useNavigation } from '@react-navigation/native'
import { View } from 'react-native'
import type { TokenSearchHit } from '../../api/wallet'
import { chainOfNetwork, networkName } from '../../chains/catalogue'
import { Fallback } from '../../chains/logos/ChainLogo'
import { LogoImage } from '../../chains/logos/LogoImage'
import { tokenDetailTarget } from '../../chains/tokenKeys'
import { fmtCompactUsd, fmtPrice, formatSignedPercent } from '../../format/figures'
import { useT } from '../../i18n/i18n'
import { ItemRow } from '../../ui/ItemRow'
import { Text } from '../../ui/Text'
import { color, gainColor, S } from '../../ui/theme'

type Props = {
  hit: TokenSearchHit
  /** Called instead of opening the token's page. */
  onPick?: (hit: TokenSearchHit) => void
}

export function TokenHit({ hit, onPick }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  const { network, tokenAddress, imageUrl, liquidityUsd, priceUsd } = hit
  const chain = chainOfNetwork(network)?.key ?? network.toUpperCase()
  const symbol = (hit.baseSymbol ?? '').toUpperCase()
  const changeText = formatSignedPercent(Number(hit.change24h) || 0)

  function open() {
    if (onPick) return onPick(hit)
    const target = tokenDetailTarget(`${chain}:${tokenAddress}`, symbol, { chain })
    if (target) navigate('TokenDetail', target)
  }

  return (
    <ItemRow
      role="button"
      // Doesn't fall back to the symbol's usual logo, because anybody can create a token with that
      // symbol.
      face={
        <LogoImage candidates={[imageUrl]} size={36}>
          <Fallback text={symbol.slice(0, 2) || '?'} color="#4A5568" size={36} />
        </LogoImage>
      }
      title={symbol || '?'}
      about={`${networkName(chain)} · ${t('流动性')} ${fmtCompactUsd(liquidityUsd)}`}
      onPress={open}
      style={{ minHeight: 60 }}
    >
      <View style={{ alignItems: 'flex-end' }}>
        <Text style={S.name}>${fmtPrice(priceUsd)}</Text>
        <Text style={[S.small, { color: gainColor(changeText) ?? color.muted }]}>{changeText}</Text>
      </View>
    </ItemRow>
  )
}
