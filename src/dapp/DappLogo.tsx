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
  /** Determines the letter and colour of the placeholder. */
  name: string
  size?: number
  /** A known icon, which is tried first. */
  logo?: string
  /**
   * Loads the icon only from the service, so that no other server learns that the user sees this
   * site.
   */
  privately?: boolean
  round?: boolean
}

/** Shows the first icon of a site that loads, and a letter until then. */
export function DappLogo({ url, logo, privately, ...props }: Props) {
  const found = privately ? [dappFavicon(url)] : faviconSources(url)
  const sources = [...new Set([...(logo ? [logo] : []), ...found])]
  // The key restarts with the first source when the site changes.
  return <FirstLoadedImage key={sources.join(' ')} sources={sources} {...props} />
}

type ImageProps = Omit<Props, 'url' | 'logo' | 'privately'> & { sources: string[] }

function FirstLoadedImage({ sources, name, size = 38, round = false }: ImageProps) {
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
