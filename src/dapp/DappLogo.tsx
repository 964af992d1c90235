import { Image } from 'expo-image'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { pickColor } from '../chains/catalogue'
import { Text } from '../ui/Text'
import { centred } from '../ui/theme'
import { dappFavicon, faviconSources } from './catalogue'

type Props = {
  /** Address of the site. */
  url: string
  /** Gives the letter and colour that stand in for an icon. */
  name: string
  size?: number
  /** An icon that is already known; it is tried first. */
  logo?: string
  /** Neither the site nor anybody but the service hears that it is looked at. */
  unseen?: boolean
  round?: boolean
}

/** The icon of a site: the first picture that loads, and a letter until then. */
export function DappLogo({ url, logo, unseen, ...props }: Props) {
  const found = unseen ? [dappFavicon(url)] : faviconSources(url)
  const sources = [...new Set([...(logo ? [logo] : []), ...found])]
  // Another site begins with its own first source, however far the last one got.
  return <Attempts key={sources.join(' ')} sources={sources} {...props} />
}

type AttemptsProps = Omit<Props, 'url' | 'logo' | 'unseen'> & { sources: string[] }

function Attempts({ sources, name, size = 38, round = false }: AttemptsProps) {
  const [failed, setFailed] = useState(0)
  const [loaded, setLoaded] = useState(false)
  const uri = sources[failed]
  const shape = { width: size, height: size, borderRadius: size * (round ? 0.5 : 0.28) }

  return (
    <View style={[styles.tile, shape, !loaded && { backgroundColor: pickColor(name) }]}>
      {!loaded && (
        <Text allowFontScaling={false} style={[styles.letter, { fontSize: size * 0.42 }]}>
          {([...name][0] ?? '?').toUpperCase()}
        </Text>
      )}
      {!!uri && (
        <Image
          alt=""
          source={{ uri }}
          recyclingKey={uri}
          cachePolicy="memory-disk"
          transition={120}
          onLoad={() => setLoaded(true)}
          onError={() => setFailed(failed + 1)}
          style={StyleSheet.absoluteFill}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  tile: { ...centred, overflow: 'hidden' },
  letter: { color: '#fff', fontWeight: '700' },
})
