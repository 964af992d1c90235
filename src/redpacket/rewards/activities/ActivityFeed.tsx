/*
 * Draws the promotions from the account API as a scrolling column of cards. RewardList fetches
 * them, keeps them under the name "activities" and takes care of the loading, failed and empty
 * states, so the card code runs only for a list that has entries. Each card then picks its
 * language and finds out whether it has a page to open.
 */
import { useNavigation } from '@react-navigation/native'
import { Image } from 'expo-image'
import { Pressable, StyleSheet, View } from 'react-native'
import { Activities, type ActivityItem } from '../../../api/account'
import { isChinese, useI18n } from '../../../i18n/i18n'
import { OneLine, Text } from '../../../ui/Text'
import { color, ff, S } from '../../../ui/theme'
import { RewardList } from '../RewardList'

const load = () => Activities.list('android')

/** Lists promotions. Each card opens its page in the DApp browser. */
export const ActivityFeed = () => (
  <RewardList name="activities" load={load} emptyIcon="star" emptyText="暂无活动,敬请期待。">
    {(activities) => activities.map((activity) => <ActivityCard key={activity.id} a={activity} />)}
  </RewardList>
)

function ActivityCard({ a }: { a: ActivityItem }) {
  const { navigate } = useNavigation()
  const inChinese = useI18n((state) => isChinese(state.lang))
  // The fallback works field by field, so one card can mix languages: with a titleEn but an empty
  // descriptionEn, an English reader gets the English title above the default description.
  const title = (!inChinese && a.titleEn) || a.title
  const description = (!inChinese && a.descriptionEn) || a.description
  const picture = (!inChinese && a.imageUrlEn) || a.imageUrl
  const url = /^https?:\/\//i.test(a.linkUrl ?? '') ? a.linkUrl : undefined

  return (
    <Pressable
      style={[S.card, styles.card]}
      disabled={!url}
      role={url ? 'link' : undefined}
      onPress={() => navigate('DAppBrowser', { url })}
    >
      {!!picture && <Image alt="" source={picture} contentFit="cover" style={styles.picture} />}
      {!!(title || description) && (
        <View style={styles.body}>
          <OneLine style={styles.title}>{title}</OneLine>
          <Text numberOfLines={2} style={styles.description}>
            {description}
          </Text>
        </View>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { padding: 0, overflow: 'hidden' },
  picture: { width: '100%', aspectRatio: 2 },
  body: { padding: 16, gap: 4 },
  title: { fontFamily: ff.semi, fontSize: 16, color: color.text },
  description: { fontSize: 13, lineHeight: 19, color: color.muted },
})
