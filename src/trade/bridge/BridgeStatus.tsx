/*
 * Follows a sent swap from the route parameters to its final state. `useProgress` polls and yields
 * one outcome, and nearly everything on the screen is chosen by it: title, colour, icon, progress
 * bar, notes and the closing button. `isCross` decides whether the target chain gets a section of
 * its own. A separate clock counts seconds, which only move the estimated bar and have no
 * influence on the outcome.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useState } from 'react'
import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native'
import { dispSym, getChain } from '../../chains/catalogue'
import { fmtT, useT } from '../../i18n/i18n'
import { useParams } from '../../navigation/useParams'
import { Screen } from '../../ui/headers'
import { Icon } from '../../ui/Icon'
import { Heading, Text } from '../../ui/Text'
import { inRow } from '../../ui/theme'
import { tc } from '../../ui/tradePalette'
import { GradientButton, st, ZelvCard } from '../../ui/walletKit'
import { PostTrade } from './PostTrade'
import {
  type BridgeOutcome,
  bridgeTitle,
  explainOutcome,
  filledPercent,
  SUBSTATUS_TEXTS,
} from './progress'
import { TxRow } from './TxRow'
import { useProgress } from './useProgress'

/**
 * Three minutes, used when the route brings no estimate.
 */
const USUAL_SECONDS = 180

/**
 * Titles for swaps on one chain. There `submitted` is an end state, so it needs a text of its own;
 * bridges get their titles from `bridgeTitle`.
 */
const SWAP_TITLES: Record<BridgeOutcome, string> = {
  running: '兑换进行中',
  submitted: '兑换已提交',
  done: '兑换完成',
  failed: '兑换失败',
}

/**
 * Drops missing, false and empty parts before joining, so an unknown amount leaves no stray space.
 */
const joinWords = (...parts: (string | false | undefined)[]) => parts.filter(Boolean).join(' ')

/** Shows the progress of a swap after it was sent, on one chain or across chains. */
export function BridgeStatus() {
  const t = useT()
  const { goBack } = useNavigation()
  const params = useParams('BridgeStatus')
  const { fromChain, toChain, txHash, fromSym, toSym, fromAmt, toAmt } = params
  const { etaSec = USUAL_SECONDS } = params
  // `outcome` can be `failed` while `progress` still holds its first values, because a failure on
  // the source chain is detected separately. Decide by `outcome`, not by `progress.status`.
  const { progress, outcome, isCross } = useProgress(params)
  const seconds = useSeconds()
  // `receiving` is null until an answer brings a hash on the target chain. Its chain may be
  // missing or empty even then, in which case the row below uses `toChain`.
  const { substatus, receiving } = progress

  // Falls back to the raw chain key, so a chain outside the catalogue is still named.
  const nameOf = (chain: string) => getChain(chain)?.name ?? chain
  const sold = joinWords(fromAmt, dispSym(fromSym))
  // The amount is a quote until the swap is done. With 5 of a coin shown as SOL this gives "≈ 5
  // SOL" while running and "5 SOL" afterwards; without an amount the sign disappears too.
  const bought = joinWords(toAmt && outcome !== 'done' && '≈', toAmt, dispSym(toSym))
  // A bridge names a chain on each side of the arrow. A swap on one chain names it once, at the
  // end.
  const summary = isCross
    ? `${joinWords(sold, nameOf(fromChain))} → ${joinWords(bought, nameOf(toChain))}`
    : `${sold} → ${bought} · ${nameOf(fromChain)}`
  // The default above replaces only a missing estimate, so `||` is needed to catch 0 as well.
  // Rounding up turns 200 seconds into 4 minutes, and 0 becomes the usual 3 minutes.
  const minutes = Math.ceil((etaSec || USUAL_SECONDS) / 60)
  // Undefined for a substatus without a text for users; then only the estimated time is shown.
  const waitsFor = SUBSTATUS_TEXTS.get(substatus)
  // `submitted` shares the colour of `done`, since both show a swap that needs no more waiting
  // here.
  const color = { running: tc.link, submitted: tc.buy, done: tc.buy, failed: tc.sell }[outcome]

  const title = isCross ? bridgeTitle(t, outcome, progress, params) : t(SWAP_TITLES[outcome])
  const explanation = explainOutcome(progress)

  // The closing button appears once the outcome is no longer `running`. The link for a post is
  // stricter and needs `done`, so a merely submitted swap doesn't offer it.
  return (
    <Screen title={t(isCross ? '跨链' : '兑换')} style={st.screen}>
      <ScrollView contentContainerStyle={styles.page}>
        <ZelvCard style={styles.state}>
          <StateIcon outcome={outcome} color={color} />
          <Heading
            accessibilityLiveRegion="polite"
            style={styles.title}
            testID={`bridge-${outcome}`}
          >
            {title}
          </Heading>
          <Text style={styles.centred}>{summary}</Text>
          {explanation && <Text style={styles.centred}>{t(explanation)}</Text>}
          {isCross && outcome === 'running' && (
            <Text style={styles.centred}>
              {[fmtT(t('预计 {n} 分钟'), { n: minutes }), ...(waitsFor ? [t(waitsFor)] : [])].join(
                ' · ',
              )}
            </Text>
          )}
          <View style={[styles.track, { backgroundColor: tc.segTrack }]}>
            <View
              style={[
                styles.bar,
                { backgroundColor: color, width: `${filledPercent(outcome, seconds, etaSec)}%` },
              ]}
            />
          </View>
        </ZelvCard>

        <Text style={st.sectionLabel}>{isCross ? t('源链交易') : t('交易', '链上交易')}</Text>
        <TxRow chain={fromChain} hash={txHash} />

        {isCross && (
          <>
            <Text style={[st.sectionLabel, { marginTop: 12 }]}>{t('目标链交易')}</Text>
            {receiving ? (
              <TxRow chain={receiving.chain || toChain} hash={receiving.txHash} />
            ) : (
              <ZelvCard style={styles.waiting}>
                {outcome === 'failed' ? (
                  <Icon name="close" size={18} color={tc.sell} />
                ) : (
                  <ActivityIndicator size="small" color={tc.faint} />
                )}
                <Text style={{ color: outcome === 'failed' ? tc.sell : tc.sub }}>
                  {t(outcome === 'failed' ? '未到账' : '等待到账…')}
                </Text>
              </ZelvCard>
            )}
          </>
        )}

        {outcome === 'running' && (
          <Text style={styles.note}>
            {t(
              isCross
                ? '跨链由桥协议异步完成,可关闭页面稍后在资产里查看到账。'
                : '兑换在链上确认后到账,可在资产里查看。',
            )}
          </Text>
        )}
        {outcome === 'done' && (
          <PostTrade symbols={[fromSym, toSym].map((symbol = '') => symbol.toUpperCase())} />
        )}
      </ScrollView>
      {outcome !== 'running' && (
        <GradientButton label={t('完成')} height={52} onPress={goBack} style={{ margin: 16 }} />
      )}
    </Screen>
  )
}

/** Seconds since the screen opened. */
function useSeconds(): number {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    // Each tick measures from this time instead of adding 1. If timers pause for 30 seconds in the
    // background, the next tick catches up at once. The count starts when the screen is mounted,
    // so reopening it begins at 0 again.
    const start = Date.now()
    const timer = setInterval(() => setSeconds(Math.floor((Date.now() - start) / 1000)), 1000)
    // Without this, the timer would go on after the screen is left.
    return () => clearInterval(timer)
  }, [])
  return seconds
}

/**
 * Only `running` spins and only `failed` gets a cross, so `submitted` and `done` both show a check
 * mark.
 */
function StateIcon({ outcome, color }: { outcome: BridgeOutcome; color: string }) {
  if (outcome === 'running') return <ActivityIndicator size="large" color={color} />
  return <Icon name={outcome === 'failed' ? 'close' : 'check'} size={40} color={color} />
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 32, gap: 4 },
  state: { alignItems: 'center', gap: 8, paddingVertical: 24, marginBottom: 16 },
  title: { fontSize: 20, fontWeight: '800', marginTop: 6, color: tc.text },
  centred: { fontSize: 14, lineHeight: 20, textAlign: 'center', color: tc.sub },
  track: { alignSelf: 'stretch', height: 6, borderRadius: 3, overflow: 'hidden', marginTop: 10 },
  bar: { height: 6, borderRadius: 3 },
  waiting: { ...inRow, gap: 10 },
  note: { fontSize: 13, lineHeight: 19, textAlign: 'center', marginTop: 20, color: tc.sub },
})
