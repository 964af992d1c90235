/*
 * Shows what is about to be shared: a picture or a tile with the kind of content, next to the text
 * and a line about the files. The text comes from `sharedText`, as it does for sending, so the
 * preview matches the message. Content with neither text nor files gets a hint instead.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { toFileUri } from '../../../api/transport'
import { fmtT, useT } from '../../../i18n/i18n'
import type { ShareIntent } from '../../../platform/shareIntent.types'
import { OneLine, Text } from '../../../ui/Text'
import { color, inRow, S, square } from '../../../ui/theme'
import { sharedText } from './sharedContent'

/** A preview of the shared content. */
export function SharePreview({ intent }: { intent: Partial<ShareIntent> }) {
  const t = useT()
  // The intent is partial; a missing file list counts as an empty one.
  const { files = [] } = intent
  const text = sharedText(intent)
  // The first image need not be the first file: with a PDF and then a PNG, the PNG is shown. Files
  // without a MIME type are passed over.
  const picture = files.find(({ mimeType }) => mimeType?.startsWith('image/'))?.path
  // Three files give a count of 3, a single file gives its name, and no file gives undefined,
  // which hides the line.
  const about = files.length > 1 ? fmtT(t('{n} 个文件'), { n: files.length }) : files[0]?.fileName

  return (
    <View style={styles.card}>
      {picture ? (
        <Image source={{ uri: toFileUri(picture) }} style={styles.tile} alt="" />
      ) : (
        <View style={styles.tile}>
          <Text style={styles.kind}>{files.length ? 'FILE' : 'TXT'}</Text>
        </View>
      )}
      <View style={{ flex: 1, gap: 3 }}>
        {!!text && (
          <Text numberOfLines={2} style={styles.text}>
            {text}
          </Text>
        )}
        {!!about && <OneLine style={S.hint}>{about}</OneLine>}
        {!text && !files.length && <Text style={S.hint}>{t('无可分享内容')}</Text>}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    ...inRow,
    gap: 12,
    marginHorizontal: 16,
    padding: 12,
    borderRadius: 14,
    backgroundColor: color.surface,
  },
  tile: { ...square(52), borderRadius: 10, backgroundColor: color.primaryTint },
  kind: { fontSize: 12, fontWeight: '700', color: color.blueInk },
  text: { fontSize: 14, lineHeight: 20, color: color.text },
})
