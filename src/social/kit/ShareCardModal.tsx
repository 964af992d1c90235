/*
 * Opens a dialog with a picture of a trading result and shares that picture as a PNG. The caller's
 * `button` receives the function that opens the dialog and decides what to draw for it. `Picture`
 * lays out the card for a total or a single trade, and `share` captures the view around it. The
 * dialog must therefore be open when the capture starts, and only what stands inside that view
 * gets into the image, not the buttons below.
 */
import { type ReactNode, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PnlSummary, SocialTrade, UserBrief } from '../../api/social'
import { signedUsd } from '../../format/figures'
import { BRAND } from '../../i18n/brand'
import { fmtT, useT } from '../../i18n/i18n'
import { captureView } from '../../platform/captureView'
import { localFiles } from '../../platform/localFiles'
import { webHost } from '../../platform/settings'
import { DialogCard } from '../../ui/DialogCard'
import { showMessage } from '../../ui/dialogs'
import { Icon } from '../../ui/Icon'
import { PersonAvatar } from '../../ui/PersonAvatar'
import { OneLine, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { inRow } from '../../ui/theme'
import { useBusy } from '../../ui/useBusy'
import { GradientButton } from '../../ui/walletKit'
import { narrateText } from './describeTrade'
import { nameOf } from './nameOf'
import { cleanSym } from './tokenTexts'

/** The user's total profit, or a single trade. */
type Result = { user: UserBrief } & ({ pnl: PnlSummary; trade?: never } | { trade: SocialTrade })
/**
 * A caller passes either `pnl` or `trade`. The `trade?: never` in the first case lets the code
 * read `trade` in both and tell them apart by it.
 */
type Props = Result & { button: (open: () => void) => ReactNode }

/** Shows a result as a picture that can be shared. */
export function ShareCardModal({ button, ...result }: Props) {
  const t = useT()
  // Refers to the `View` around `Picture`. That view needs `collapsable={false}`, because Android
  // may otherwise drop a view that does nothing but hold its child, which would leave nothing to
  // capture.
  const picture = useRef<View>(null)
  const { busy, run } = useBusy()
  // The card is mounted only while this is true, so a closed dialog costs no layout and leaves the
  // ref empty.
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)

  // Runs through `run`, whose `busy` drives the button's loading state. A rejection while sharing
  // ends in the inner `catch`, so the message at the end is kept for a picture that could not be
  // made.
  async function share() {
    const title = t('分享战报')
    try {
      const file = await captureView(picture, { format: 'png', quality: 1 })
      // The file extension and the MIME type have to agree with the `format` of the capture above.
      const details = { name: 'zelvian-result.png', mimeType: 'image/png', title }
      // The user has closed the dialog meanwhile.
      await localFiles.share(file, details).catch(() => {})
    } catch {
      // Not awaited, so `share` finishes without waiting for the message to be dismissed.
      void showMessage(title, t('生成图片失败,请重试'))
    }
  }

  return (
    <>
      {button(() => setOpen(true))}
      {isOpen && (
        <DialogCard onClose={close} style={styles.frame}>
          <View ref={picture} collapsable={false}>
            <Picture {...result} />
          </View>
          <GradientButton label={t('分享战报')} loading={busy} onPress={() => void run(share)} />
          <Touch onPress={close} style={styles.cancel}>
            <Text style={styles.cancelText}>{t('取消')}</Text>
          </Touch>
        </DialogCard>
      )}
    </>
  )
}

/**
 * The content of the image. It takes `user` out and leaves the rest together, so that a check of
 * `trade` still tells which kind of result it is.
 */
function Picture({ user, ...result }: Result) {
  const t = useT()
  const { trade } = result
  // Without a `trade` the result must hold `pnl`, so reading it is valid there. For a trade the
  // total stays undefined and `positions` becomes an empty list, as it does for a summary that has
  // none.
  const { totalRealizedUsd, positions = [] } = trade ? {} : result.pnl
  // Null or undefined makes the card show 已隐藏 in place of an amount. Zero is an amount like
  // others: it is shown, and in green, because only values below 0 turn red.
  const earned = trade ? trade.realizedPnlUsd : totalRealizedUsd
  // Counts holdings with a quantity above zero, so 5, 0 and 2 give 2. Exactly 1 selects the
  // singular text, while 0 uses the one with `{n}`. Shown only for a total.
  const openCount = positions.filter(({ qty }) => qty > 0).length
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <Text style={styles.brand}>{BRAND.name}</Text>
        <Text style={styles.tag}>{t('社交交易')}</Text>
      </View>

      <View style={styles.line}>
        <PersonAvatar person={user} size={40} />
        <View style={{ flex: 1 }}>
          <View style={styles.nameLine}>
            <OneLine style={styles.name}>{nameOf(user)}</OneLine>
            {user.verified && <Icon name="verified" size={14} color="#fff" />}
          </View>
          <Text style={styles.faint}>@{user.handle}</Text>
        </View>
        {trade && <Text style={styles.tag}>{cleanSym(trade.symbol)}</Text>}
      </View>

      {trade && (
        <Text numberOfLines={2} style={{ fontSize: 14, lineHeight: 21, color: INK }}>
          {narrateText(trade, t)}
        </Text>
      )}

      <View>
        <Text style={styles.faint}>{t(trade ? '本笔盈亏' : '累计已实现盈亏')}</Text>
        {earned == null ? (
          <View style={styles.hidden}>
            <Icon name="shield" size={14} color={INK} />
            <Text style={{ color: INK, fontWeight: '600' }}>{t('已隐藏')}</Text>
          </View>
        ) : (
          <OneLine
            adjustsFontSizeToFit
            style={[styles.figure, { color: earned < 0 ? '#ff6b7d' : '#2fd07a' }]}
          >
            {signedUsd(earned)}
          </OneLine>
        )}
        {!trade && (
          <Text style={styles.faint}>
            {fmtT(t(openCount === 1 ? '1 个持仓' : '{n} 个持仓'), { n: openCount })}
          </Text>
        )}
      </View>

      <Text style={styles.foot}>
        {t('在 Zelvian 上跟单交易')}
        {`  ·  ${new URL(webHost).hostname}`}
      </Text>
    </View>
  )
}

/** The picture always has the same colours. */
const INK = '#E8EDF8'

/**
 * `frame` has no padding or background, so the card brings its own surface and round corners, and
 * the white cancel text stands outside it.
 */
const styles = StyleSheet.create({
  frame: { gap: 12, padding: 0, backgroundColor: 'transparent' },
  cancel: { alignItems: 'center', paddingVertical: 8 },
  cancelText: { fontSize: 15, fontWeight: '600', color: '#fff' },
  card: { gap: 18, padding: 22, borderRadius: 20, backgroundColor: '#0e1424' },
  line: { ...inRow, gap: 10 },
  brand: { flex: 1, fontSize: 18, fontWeight: '700', color: '#fff' },
  tag: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 8,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.12)',
    color: INK,
    fontSize: 11,
    fontWeight: '600',
  },
  nameLine: { ...inRow, gap: 4 },
  name: { flexShrink: 1, fontSize: 16, fontWeight: '700', color: '#fff' },
  faint: { fontSize: 12, color: '#93A0BC' },
  figure: { marginVertical: 4, fontSize: 38, fontWeight: '700' },
  hidden: {
    ...inRow,
    alignSelf: 'flex-start',
    gap: 6,
    marginVertical: 8,
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 999,
    backgroundColor: 'rgba(255,255,255,0.12)',
  },
  foot: { fontSize: 11, color: '#93A0BC' },
})
