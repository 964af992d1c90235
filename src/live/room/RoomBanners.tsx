/*
 * Shows up to two banners under the room's header: a captured error and the host's announcement.
 * Both come from the useLive store, and each is left out while its text is missing or empty.
 */
import { StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { isolate } from '../../ui/bidiText'
import { ExpandableRow } from '../../ui/ExpandableRow'
import { Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { ff } from '../../ui/theme'
import { LiveGlyph } from '../ui/LiveGlyph'
import { useLive } from '../useLive'

/** The last captured error, which can be copied, and the host's announcement. */
export function RoomBanners() {
  const t = useT()
  const lastError = useLive((live) => live.lastError)
  // Closing the error sets it to null in the store, so it's gone everywhere, not just hidden here.
  // A later error shows the banner again.
  const setLastError = useLive((live) => live.setLastError)
  // The text also serves as the row's key. When the host changes it, React mounts a new row, so an
  // announcement that was opened before starts afresh with the new text.
  const announcement = useLive(({ room }) => room?.announcement)
  return (
    <>
      {!!lastError && (
        <View style={[styles.banner, styles.error]}>
          <Text selectable numberOfLines={6} style={styles.text}>
            {lastError}
          </Text>
          <Touch aria-label={t('关闭')} hitSlop={14} onPress={() => setLastError(null)}>
            <LiveGlyph name="close" size={16} />
          </Touch>
        </View>
      )}
      {!!announcement && (
        <ExpandableRow key={announcement} style={styles.banner}>
          {(isOpen) => (
            <>
              <Text style={styles.word}>{`${t('公告', '直播公告')}:`}</Text>
              <Text numberOfLines={isOpen ? undefined : 2} style={styles.text}>
                {isolate(announcement)}
              </Text>
            </>
          )}
        </ExpandableRow>
      )}
    </>
  )
}

/**
 * `flex: 1` with a minimum width of 0 lets a long text shrink and wrap beside the cross or the
 * label instead of pushing them out.
 */
const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'flex-start',
    gap: 8,
    marginHorizontal: 14,
    marginBottom: 6,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 12,
    backgroundColor: 'rgba(0,0,0,0.34)',
  },
  error: { backgroundColor: 'rgba(190,24,48,0.9)' },
  word: { fontFamily: ff.bodySemi, fontSize: 13, lineHeight: 18, color: '#fff' },
  text: { flex: 1, minWidth: 0, fontSize: 13, lineHeight: 18, color: '#fff' },
})
