/*
 * Draws the title bar of the social tab. Search and the user's own page are reached by navigation,
 * while the scanner and the publish sheet open from here and leave the current screen in place.
 */
import { useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMyAvatar } from '../../account/useMyAvatar'
import { useT } from '../../i18n/i18n'
import { AnyCodeScanner } from '../../links/AnyCodeScanner'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { TopBar, TopBarButton } from '../../ui/TopBar'
import { color } from '../../ui/theme'
import { usePendingCounts } from '../me/usePendingCounts'
import { PublishSheet } from '../strips/PublishSheet'

export function SocialTopBar() {
  const t = useT()
  const { navigate } = useNavigation()
  const me = useMyAvatar()
  // Any count above 0 puts a dot on the picture; the number itself isn't shown.
  const { behindPicture } = usePendingCounts()
  // One value for both overlays, so the two can't be open at once and close serves either.
  const [open, setOpen] = useState<'scanner' | 'publish' | null>(null)
  const close = () => setOpen(null)

  return (
    <TopBar title={t('社交')}>
      <TopBarButton icon="search" label="搜索" onPress={() => navigate('SocialSearch')} />
      <TopBarButton icon="scan" label="扫一扫" onPress={() => setOpen('scanner')} />
      <TopBarButton icon="plus" label="发布" onPress={() => setOpen('publish')} />
      <TopBarButton label="我的" onPress={() => navigate('Me')}>
        <PersonAvatar person={me} size={30} />
        {behindPicture > 0 && <View style={styles.dot} />}
      </TopBarButton>
      <AnyCodeScanner visible={open === 'scanner'} onClose={close} />
      <PublishSheet visible={open === 'publish'} onClose={close} />
    </TopBar>
  )
}

/**
 * Placing the dot by end and not by right lets it follow right-to-left layouts.
 */
const styles = StyleSheet.create({
  dot: {
    position: 'absolute',
    top: 5,
    end: 5,
    width: 9,
    height: 9,
    borderRadius: 5,
    backgroundColor: color.redInk,
  },
})
