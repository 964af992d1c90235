import * as Clipboard from 'expo-clipboard'
import { Pressable } from 'react-native'
import { translate, useI18n } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { S, theme } from '../../ui/theme'
import { toast } from '../../ui/toast'

export const copyLink = (url: string) =>
  Clipboard.setStringAsync(url).then(
    () => toast(translate(useI18n.getState().lang, '已复制')),
    () => {}, // the link can still be shared
  )

/** A link on one line; a tap copies it. */
export const LinkBox = ({ url, testID }: { url: string; testID?: string }) => (
  <Pressable role="button" style={S.input} onPress={() => void copyLink(url)}>
    <Text numberOfLines={1} style={[S.mono, { color: theme.color.text }]} testID={testID}>
      {url}
    </Text>
  </Pressable>
)
