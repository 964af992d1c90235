/*
 * Draws the browser's top bar, where the user edits the address, picks a network or opens the
 * menu. What it shows follows from two states: whether the field has focus, and whether the text
 * was edited. Focus without an edit lists recent sites, and an edit replaces the network and menu
 * buttons with a button that opens the address. Typed and recent addresses both go through `open`,
 * which resets these states before it calls the parent.
 */
import { useRef, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { ChainLogo } from '../../chains/logos/ChainLogo'
import { useT } from '../../i18n/i18n'
import { truncateStart } from '../../platform/truncateStart'
import { BackButton } from '../../ui/BackButton'
import { Icon } from '../../ui/Icon'
import { IconButton } from '../../ui/IconButton'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { TextInput } from '../../ui/TextInput'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { asWebAddress } from '../catalogue'
import { RecentVisits } from '../search/RecentVisits'
import { connectionKeyOf } from '../trustedHosts'
import { useRecentVisits } from './history'

type Props = {
  /** Address of the displayed page. */
  url: string
  /**
   * Chain key that selects the logo on the network button.
   */
  chain: string
  onBack(): void
  onOpen(url: string, source: 'manual' | 'recent'): void
  onPickChain(): void
  onMenu(): void
}

/** Keeps the list open long enough for a tap on one of its sites. */
const BLUR_DELAY_MS = 200
/**
 * The list scrolls if these entries are taller than its maximum height.
 */
const MAX_RECENT = 8

export function AddressBar({ url, chain, onOpen, ...props }: Props) {
  const t = useT()
  const visits = useRecentVisits()
  const [focused, setFocused] = useState(false)
  /** The edited text. Null until the user changes it. */
  const [typed, setTyped] = useState<string | null>(null)
  const field = useRef<{ blur(): void }>(null)
  // Timer of the delayed blur, kept so that a new focus can cancel it.
  const blurring = useRef<ReturnType<typeof setTimeout>>(undefined)

  function open(address: string, source: 'manual' | 'recent') {
    // Back to null, so that the field follows `url` again instead of keeping the text that was
    // just submitted. The list is hidden at once, without waiting for the delayed blur.
    setTyped(null)
    setFocused(false)
    field.current?.blur()
    onOpen(address, source)
  }

  /**
   * Shows only the host until the user edits the address, because a long path could imitate another
   * site.
   */
  const showsSite = !focused && typed === null && !!connectionKeyOf(url)

  // An emptied field has `typed` set to "", which `??` keeps. With `||`, deleting the last
  // character would bring back the whole address.
  const text = typed ?? (url === 'about:blank' ? '' : url)
  const go = () => {
    // Blank input is ignored, both from the keyboard and from the button.
    if (text.trim()) open(asWebAddress(text), 'manual')
  }

  // While only the host is shown, the input still holds the full address in transparent text. The
  // host lies over it and lets touches through, so a tap focuses the input.
  return (
    <View style={styles.layer}>
      <View style={styles.row}>
        <BackButton onPress={props.onBack} color={tc.text} />
        <View style={styles.field}>
          <TextInput
            ref={field as never}
            value={text}
            onChangeText={setTyped}
            onSubmitEditing={go}
            onFocus={() => {
              // If the field regains focus within the 200 ms, the timer of the earlier blur would
              // otherwise close the list again.
              clearTimeout(blurring.current)
              setFocused(true)
              setTyped(null)
            }}
            onBlur={() => {
              blurring.current = setTimeout(() => setFocused(false), BLUR_DELAY_MS)
            }}
            selectTextOnFocus
            verbatim
            inputMode="url"
            enterKeyHint="go"
            placeholder={t('搜索 / 输入网址')}
            aria-label={t('搜索 / 输入网址')}
            placeholderTextColor={tc.sub}
            style={[styles.input, { color: showsSite ? 'transparent' : tc.text }]}
            testID="browser-address"
          />
          {showsSite && (
            <View pointerEvents="none" aria-hidden style={styles.site}>
              <Text
                {...truncateStart}
                style={[truncateStart.style, { fontSize: 14, color: tc.text }]}
              >
                {connectionKeyOf(url)}
              </Text>
            </View>
          )}
        </View>
        {typed === null ? (
          <>
            <Touch
              aria-label={t('选择网络')}
              hitSlop={6}
              onPress={props.onPickChain}
              style={styles.chain}
              testID="browser-chain"
            >
              <ChainLogo chainKey={chain} size={22} />
              <Icon name="chevron-down" size={14} color={tc.sub} />
            </Touch>
            <IconButton
              icon="more"
              label={t('更多')}
              size={22}
              color={tc.text}
              onPress={props.onMenu}
              testID="browser-menu"
            />
          </>
        ) : (
          <LinkButton small label={t('打开')} onPress={go} />
        )}
      </View>
      {focused && typed === null && visits.length > 0 && (
        <ScrollView keyboardShouldPersistTaps="handled" style={styles.recent}>
          <RecentVisits
            visits={visits.slice(0, MAX_RECENT)}
            onOpen={(address) => open(address, 'recent')}
          />
        </ScrollView>
      )}
    </View>
  )
}

/**
 * The list hangs below the bar without taking up space, and the `zIndex` of `layer` keeps it above
 * the page that is rendered later. `site` repeats the horizontal padding of `field`, so that the
 * host starts where the input's text does.
 */
const styles = StyleSheet.create({
  layer: { zIndex: 1 },
  row: { ...inRow, gap: 10, paddingHorizontal: 12, paddingVertical: 8 },
  field: { flex: 1, borderRadius: 12, paddingHorizontal: 12, backgroundColor: tc.inputBg },
  site: { ...StyleSheet.absoluteFill, justifyContent: 'center', paddingHorizontal: 12 },
  input: { height: 38, fontSize: 14 },
  chain: { ...inRow, gap: 2 },
  /** Covers the page. */
  recent: {
    position: 'absolute',
    top: '100%',
    start: 0,
    end: 0,
    maxHeight: 420,
    paddingHorizontal: 16,
    borderBottomLeftRadius: 14,
    borderBottomRightRadius: 14,
    backgroundColor: tc.sheetBg,
    boxShadow: '0 12px 24px rgba(8,16,32,0.12)',
  },
})
