import { useNavigation } from '@react-navigation/native'
import { fmtT, useT } from '../../i18n/i18n'
import { Alert } from '../../platform/alert'
import { recommendedDex } from './recommendedDex'

/** Offers an outside exchange for a token that the app finds no route for. */
export function useDexOffer() {
  const t = useT()
  const { navigate } = useNavigation()
  return (chain: string, token: string) => {
    const { url, name } = recommendedDex(chain, token)
    const reason =
      '这个代币暂时没有可用的兑换路由(可能是新代币或受限代币)。可前往 {name} 直接交易。'
    Alert.alert(t('暂时无法在 App 内兑换'), fmtT(t(reason), { name }), [
      { text: t('取消'), style: 'cancel' },
      {
        text: fmtT(t('前往 {name}'), { name }),
        onPress: () => navigate('DAppBrowser', { url, chain }),
      },
    ])
  }
}
