import { copyText } from '../../ui/copyText'
import { OneLine } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { color, S } from '../../ui/theme'

/** Shows a link on one line. A tap copies it. */
export const LinkBox = ({ url, testID }: { url: string; testID?: string }) => (
  <Touch style={S.input} onPress={() => void copyText(url)}>
    <OneLine style={[S.mono, { color: color.text }]} testID={testID}>
      {url}
    </OneLine>
  </Touch>
)
