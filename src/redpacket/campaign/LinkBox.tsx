import * as Clipboard from 'expo-clipboard'
import { translated } from '../../i18n/i18n'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, S } from '../../ui/theme'
import { toast } from '../../ui/toast'

export const copyLink = (url: string) =>
  Clipboard.setStringAsync(url).then(
    () => toast(translated('已复制')),
    () => {}, // the link can still be shared
  )

/** A link on one line; a tap copies it. */
export const LinkBox = ({ url, testID }: { url: string; testID?: string }) => (
  <Touch style={S.input} onPress={() => void copyLink(url)}>
    <OneLine style={[S.mono, { color: color.text }]} testID={testID}>
      {url}
    </OneLine>
  </Touch>
)
