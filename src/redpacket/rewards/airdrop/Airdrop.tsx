/*
 * Lists the airdrop seasons grouped by phase, either as a full screen with a header or as a bare
 * list that another screen can embed. Both go through the same RewardList name and so share a
 * cache. The groups table decides the order, the heading and the card of each phase.
 */
import { useNavigation } from '@react-navigation/native'
import { Fragment } from 'react'
import { View } from 'react-native'
import { Airdrop as Service } from '../../../api/account'
import { useT } from '../../../i18n/i18n'
import { WalletHeader } from '../../../ui/headers'
import { Text } from '../../../ui/Text'
import { S } from '../../../ui/theme'
import { RewardList } from '../RewardList'
import { HeroCard, SeasonCard } from './SeasonCards'

/**
 * The order here is the order on the screen. A season whose phase matches no entry isn't shown.
 */
const groups = [
  { phase: 'ongoing', heading: '进行中', Card: HeroCard },
  { phase: 'upcoming', heading: '即将开始', Card: SeasonCard },
  { phase: 'ended', heading: '已结束', Card: SeasonCard },
]

export function Airdrop() {
  const t = useT()
  // Without a screen to return to, the header gets no back handler.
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

/** The airdrop seasons by phase. */
export function AirdropSeasons() {
  const t = useT()
  return (
    <RewardList
      name="seasons"
      load={Service.seasons}
      emptyIcon="gift"
      emptyText="暂无空投活动,新活动马上开始,敬请期待。"
    >
      {(seasons) =>
        groups.map(({ phase, heading, Card }) => {
          // Filtering keeps the loaded order within a phase. A phase without seasons shows no
          // heading either.
          const inPhase = seasons.filter((season) => season.phase === phase)
          return (
            <Fragment key={phase}>
              {inPhase.length > 0 && <Text style={S.label}>{t(heading)}</Text>}
              {inPhase.map((season) => (
                <Card key={season.code} s={season} />
              ))}
            </Fragment>
          )
        })
      }
    </RewardList>
  )
}
