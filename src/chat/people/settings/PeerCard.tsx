/*
 * Shows the other person of a direct chat as a card that opens their profile. The handle decides
 * what the card can do: without one it has no button role, takes no presses and shows neither the
 * second line nor the arrow. The card keeps no state.
 */
import { useNavigation } from '@react-navigation/native'
import { Pressable, StyleSheet, View } from 'react-native'
import type { UserBrief } from '../../../api/social'
import { useT } from '../../../i18n/i18n'
import { Icon } from '../../../ui/Icon'
import { PersonAvatar } from '../../../ui/PersonAvatar'
import { Text } from '../../../ui/Text'
import { color, inRow, S } from '../../../ui/theme'
import { personName } from '../../groups/personName'

type Props = { peer?: UserBrief; remark?: string | null }

/** Who is on the other side of a direct chat, and the way to their profile. */
export function PeerCard({ peer, remark }: Props) {
  const t = useT()
  const { navigate } = useNavigation()
  // The empty object lets a missing peer give an undefined handle instead of an error.
  const { handle } = peer ?? {}

  // The title is the first non-empty one of remark, name and a generic word. A remark hides the
  // name, but not the handle below it.
  return (
    <Pressable
      role={handle ? 'button' : undefined}
      disabled={!handle}
      onPress={() => navigate('Profile', { handle })}
      style={styles.card}
    >
      <PersonAvatar person={peer ?? {}} size={56} />
      <View style={{ flex: 1, gap: 3 }}>
        <Text numberOfLines={1} style={styles.name}>
          {remark || personName(peer ?? {}) || t('聊天')}
        </Text>
        {!!handle && (
          <Text numberOfLines={1} style={S.hint}>
            @{handle}
          </Text>
        )}
      </View>
      {!!handle && <Icon name="chevron-right" size={17} color={color.faint} />}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: { ...S.card, ...inRow, gap: 14 },
  name: { fontSize: 18, fontWeight: '800', color: color.text },
})
