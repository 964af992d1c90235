/*
 * Draws the first screen of sign-in: a welcome card, the email form, links to the terms and
 * privacy pages, and a way into wallet recovery. The form works on the `proof` passed in, so the
 * parent decides when the code screen replaces this one. If the session holds an inviter's handle,
 * the greeting names that user.
 */
import { StyleSheet, View } from 'react-native'
import { Social } from '../../api/social'
import { fmtT, useT } from '../../i18n/i18n'
import { openUrl } from '../../platform/links'
import { webHost } from '../../platform/settings'
import { nameOf } from '../../social/kit/nameOf'
import { KorriMark } from '../../ui/brandGraphics'
import { Icon, type IconName } from '../../ui/Icon'
import { LinkButton } from '../../ui/LinkButton'
import { Text } from '../../ui/Text'
import { color, inRow, S, square } from '../../ui/theme'
import { answerOf, useLoad } from '../../ui/useLoad'
import { EmailForm } from '../proof/EmailForm'
import type { EmailProof } from '../proof/useEmailProof'
import { useSession } from '../session'
import { cardText } from '../sheetKit'

/**
 * The texts are translation keys that go through `t` on render, because the hook can't run at
 * module level. The icon is also the React key of its row, so no icon may appear twice.
 */
const promises: [IconName, string][] = [
  ['swap', '多链加密货币交易与兑换'],
  ['shield', 'MPC 非托管,你的资产只属于你'],
  ['market', '实时行情,一站掌握'],
]

export function EmailStep({ proof }: { proof: EmailProof }) {
  const t = useT()
  const inviter = useInviter()
  // the user stays on this screen
  const openPage = (path: string) => void openUrl(webHost + path).catch(() => {})

  return (
    <>
      <View style={[S.card, { alignItems: 'center', gap: 8 }]}>
        <KorriMark size={60} variant="ink" glow />
        <Text style={[cardText.title, { textAlign: 'center' }]}>
          {inviter ? fmtT(t('{name} 邀请你使用 Zelvian'), { name: inviter }) : t('欢迎来到 Vexley')}
        </Text>
        <Text style={[cardText.hint, { textAlign: 'center' }]}>
          {t('一个非托管钱包,多链收发与交易。')}
        </Text>
        {promises.map(([icon, text]) => (
          <View key={icon} style={styles.promise}>
            <View style={styles.tile}>
              <Icon name={icon} size={18} color={color.primary} />
            </View>
            <Text style={styles.promiseText}>{t(text)}</Text>
          </View>
        ))}
      </View>

      <View style={S.card}>
        <Text style={S.label}>{t('邮箱')}</Text>
        <EmailForm proof={proof} />
        <Text style={cardText.small}>{t('邮箱即账户,无需助记词。已有账号也用此入口登录。')}</Text>
        <Text style={cardText.small}>
          {t('继续即表示你同意')}
          <Text style={styles.link} onPress={() => openPage('/terms')}>
            {t('《服务条款》')}
          </Text>
          {t('和')}
          <Text style={styles.link} onPress={() => openPage('/privacy')}>
            {t('《隐私政策》')}
          </Text>
        </Text>
        <LinkButton
          label={t('我有恢复码,用它找回钱包')}
          onPress={() => {
            // Onboarding is closed before recovery opens, so the two aren't open at once. The
            // actions are taken from the store on press, which needs no subscription.
            const { closeOnboarding, openRecovery } = useSession.getState()
            closeOnboarding()
            openRecovery()
          }}
        />
      </View>
    </>
  )
}

/** Returns the name of the user whose invitation link was opened. */
function useInviter(): string | null {
  const handle = useSession((session) => session.inviter)
  // Hooks can't be conditional, so this also runs without a handle; `?? ''` then only gives the
  // callback a string.
  const { load } = useLoad(handle, () => Social.getProfile(handle ?? ''))
  const profile = answerOf(load)?.profile
  return handle && (profile ? nameOf(profile) : `@${handle}`)
}

const styles = StyleSheet.create({
  promise: { ...inRow, gap: 12, alignSelf: 'stretch' },
  tile: { ...square(36), borderRadius: 10, backgroundColor: color.primaryTint },
  promiseText: { flex: 1, fontSize: 14, color: color.text },
  link: { fontSize: 13, color: color.blueInk },
})
