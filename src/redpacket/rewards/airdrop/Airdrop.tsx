import { useNavigation } from '@react-navigation/native'
import { View } from 'react-native'
import { useT } from '../../../i18n/i18n'
import { WalletHeader } from '../../../ui/headers'
import { S } from '../../../ui/theme'
import { AirdropSeasons } from './AirdropSeasons'

export function Airdrop() {
  const t = useT()
  const navigation = useNavigation()
  return (
    <View style={S.screen}>
      <WalletHeader
        title={t('空投活动')}
        onBack={navigation.canGoBack() ? navigation.goBack : undefined}
      />
      <AirdropSeasons />
    </View>
  )
}
