/*
 * Draws a scrolling page that presents the wallet and leads into the session's onboarding. The
 * caller may replace the heading and the text below it, while the selling points are fixed. The
 * mode flows through to the onboarding and also decides which buttons appear. Nothing is created
 * here: pressing a button just hands over to the session.
 */
import { Fragment } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useT } from '../../i18n/i18n'
import { KorriMark } from '../../ui/brandGraphics'
import { Icon } from '../../ui/Icon'
import { Heading, Text } from '../../ui/Text'
import { Touch } from '../../ui/Touch'
import { centred, disc, ff } from '../../ui/theme'
import { TR, tc } from '../../ui/tradePalette'
import { GradientButton } from '../../ui/walletKit'
import { useSession } from '../session'

/**
 * These are source texts, translated during rendering because the translator comes from a hook.
 * The titles also serve as React keys, so two points must not share one.
 */
const POINTS = [
  {
    title: 'MPC 密钥分片',
    text: '私钥永远不在任何单一设备/服务器存在,即使云端被攻破也无法获取你的资产',
  },
  { title: '通行密钥二次确认', text: '大额交易需指纹 / Face ID 验证,设备丢失不丢资产' },
  {
    title: '邮箱即账户',
    text: '无需记忆 12 词助记词,丢了手机也能用邮箱加恢复码找回',
  },
  { title: '链上自托管', text: '资产始终在你的链上地址,Vexley 看不见、动不了你的钱' },
]

type Props = {
  /** Both texts are already translated. */
  title?: string
  /**
   * Left out, a default text is used. An empty string counts as given and leaves the line blank.
   */
  subtitle?: string
  /**
   * With "add" the main button has another label and the login button is missing, since that mode
   * is for a further wallet.
   */
  mode?: 'create' | 'add'
}

/** Replaces the content of a wallet until the user creates one. */
export function CreateWalletPrompt({ title, subtitle, mode = 'create' }: Props) {
  const t = useT()
  // The prompt takes just this action and doesn't check whether a wallet exists. The screen that
  // shows it has to decide that.
  const openOnboarding = useSession((session) => session.openOnboarding)

  // The defaults go through the translator here, the given texts don't, or they would be
  // translated twice. A rule is drawn before each point except the first, so four points get three
  // rules. In "create" mode both buttons start the same onboarding.
  return (
    <ScrollView contentContainerStyle={styles.panel} showsVerticalScrollIndicator={false}>
      <KorriMark size={64} variant="ink" glow />
      <Heading style={[styles.title, { color: tc.text }]}>
        {title ?? t('创建你的 MPC 钱包')}
      </Heading>
      <Text style={[styles.subtitle, { color: tc.sub }]}>
        {subtitle ?? t('邮箱注册,30 秒上手。私钥用 MPC 分片,任何单一方都无法独自动用资产。')}
      </Text>

      <View style={[styles.card, { backgroundColor: tc.surface }]}>
        {POINTS.map((point, index) => (
          <Fragment key={point.title}>
            {index > 0 && <View style={styles.rule} />}
            <View style={styles.point}>
              <View style={[styles.check, { backgroundColor: tc.safeBg }]}>
                <Icon name="check" size={14} color={tc.safeText} />
              </View>
              <View style={{ flex: 1, gap: 3 }}>
                <Text style={styles.pointTitle}>{t(point.title)}</Text>
                <Text style={styles.pointText}>{t(point.text)}</Text>
              </View>
            </View>
          </Fragment>
        ))}
      </View>

      <GradientButton
        label={t(mode === 'add' ? '创建新钱包' : '立即创建钱包')}
        onPress={() => openOnboarding(mode)}
        style={styles.wide}
      />
      {mode !== 'add' && (
        <Touch
          onPress={() => openOnboarding('create')}
          style={({ pressed }) => [
            styles.wide,
            styles.outlined,
            { borderColor: tc.btnBlue },
            pressed && { opacity: 0.7 },
          ]}
        >
          <Text style={styles.outlinedText}>{t('已有钱包?登录打开')}</Text>
        </Touch>
      )}
      <Text style={styles.footnote}>{t('邮箱 OTP + 通行密钥,跨设备登录恢复')}</Text>
    </ScrollView>
  )
}

/**
 * The panel centres its children at their own width, so the card and the buttons need "stretch" to
 * fill the row. Colours in this object are read once, when the module loads; those set in the JSX
 * are read at each render.
 */
const styles = StyleSheet.create({
  panel: { alignItems: 'center', paddingHorizontal: 20, paddingVertical: 28 },
  title: { marginTop: 16, fontFamily: ff.display, fontSize: 22, textAlign: 'center' },
  subtitle: { marginTop: 8, fontSize: 14, lineHeight: 21, textAlign: 'center', maxWidth: 320 },
  card: {
    alignSelf: 'stretch',
    marginVertical: 22,
    paddingHorizontal: 16,
    borderRadius: TR.radius.card,
  },
  rule: { height: StyleSheet.hairlineWidth, backgroundColor: tc.segTrack },
  point: { flexDirection: 'row', gap: 12, paddingVertical: 14 },
  check: disc(24),
  pointTitle: { fontSize: 14, fontWeight: '700', color: tc.text },
  pointText: { fontSize: 12, lineHeight: 18, color: tc.sub },
  wide: { alignSelf: 'stretch' },
  outlined: { ...centred, height: 50, marginTop: 10, borderWidth: 1, borderRadius: TR.radius.pill },
  outlinedText: { fontSize: 15, fontWeight: '700', color: tc.btnBlue },
  footnote: { marginTop: 16, fontSize: 12, textAlign: 'center', color: tc.sub },
})
