import { lazy, Suspense } from 'react'
import { View } from 'react-native'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { AlertHost } from '../platform/alert'
import { webHost } from '../platform/settings'
import { ToastHost } from '../ui/toast'
import { CHAINS } from '../wallet/chains/catalogue'
import { ChainLogo } from '../wallet/logos/ChainLogo'
import { TokenLogo } from '../wallet/logos/TokenLogo'
import { useFontsSettled } from './fonts'

const Gallery = lazy(async () => ({ default: (await import('../ui/Gallery')).Gallery }))

/** Only against a service on this machine: /gallery is for those who build the app. */
export const wantsGallery =
  typeof location !== 'undefined' &&
  location.pathname === '/gallery' &&
  /^(localhost|127\.0\.0\.1)$/.test(new URL(webHost).hostname)

const tokens = ['ETH', 'USDT', 'USDC', 'BTC', 'SOL', 'TRX', 'UNKNOWN', '']

/** Every part of the kit on one page. */
export function GalleryPage() {
  useFontsSettled()
  return (
    <SafeAreaProvider>
      <Suspense>
        <Gallery>
          <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: 10 }}>
            {CHAINS.map(({ key }) => (
              <ChainLogo key={key} chainKey={key} size={32} />
            ))}
            {tokens.map((symbol) => (
              <TokenLogo key={symbol} symbol={symbol} chainKey="ETH" />
            ))}
          </View>
        </Gallery>
      </Suspense>
      <ToastHost />
      <AlertHost />
    </SafeAreaProvider>
  )
}
