/*
 * A fixed list of shortcuts from the user's own profile.
 */
import { useT } from '../../i18n/i18n'
import { useStack } from '../../navigation/useStack'
import { Row, Rows } from '../../ui/rows'

/** Ways on from the user's own profile. */
export function OwnPlaces() {
  const t = useT()
  // Each row passes just a screen name, so the target screens must work without parameters.
  const { navigate } = useStack()
  return (
    <Rows>
      <Row icon="qr" title={t('我的二维码名片')} onPress={() => navigate('MyQrCode')} />
      <Row icon="trophy" title={t('徽章墙')} onPress={() => navigate('BadgeWall')} />
      <Row icon="radar" title={t('关注交易者')} onPress={() => navigate('Traders')} />
      <Row icon="compass" title={t('聪明钱频道')} onPress={() => navigate('SmartMoney')} />
      <Row icon="bell" title={t('提醒')} onPress={() => navigate('Alerts')} />
    </Rows>
  )
}
