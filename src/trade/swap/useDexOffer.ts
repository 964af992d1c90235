import { useNavigation } from '@react-navigation/native'
import { fmtT, useT } from '../../i18n/i18n'
import { askToConfirm } from '../../ui/dialogs'
import { cc } from '../../wallet/config/clientConfig'

/** Names of chains in the URLs of the exchange, where they differ. */
const CHAIN_WORDS = new Map([
  ['ETH', 'mainnet'],
  ['BSC', 'bnb'],
])

/** Returns an outside exchange for tokens without a route in the app. */
function recommendedDex(chain: string, token: string): { url: string; name: string } {
  const { jupiterSwap, sunswap, uniswapSwap } = cc().urls
  if (chain === 'SOL') return { url: `${jupiterSwap}USDC-${token}`, name: 'Jupiter' }
  if (chain === 'TRX') return { url: sunswap, name: 'SunSwap' }
  const word = CHAIN_WORDS.get(chain) ?? chain.toLowerCase()
  return { url: `${uniswapSwap}?outputCurrency=${token}&chain=${word}`, name: 'Uniswap' }
}

/** Suggests an outside exchange if the app finds no route for a token. */
export function useDexOffer() {
  const t = useT()
  const { navigate } = useNavigation()
  return async (chain: string, token: string) => {
    const { url, name } = recommendedDex(chain, token)
    const reason =
      '这个代币暂时没有可用的兑换路由(可能是新代币或受限代币)。可前往 {name} 直接交易。'
    const say = (text: string) => fmtT(t(text), { name })
    const goes = await askToConfirm(t('暂时无法在 App 内兑换'), say(reason), say('前往 {name}'))
    if (goes) navigate('DAppBrowser', { url, chain })
  }
}
