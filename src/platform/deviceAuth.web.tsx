import { StyleSheet, View } from 'react-native'
import { create } from 'zustand'
import { useT } from '../i18n/i18n'
import { Icon } from '../ui/Icon'
import { LinkButton } from '../ui/LinkButton'
import { Text } from '../ui/Text'
import { S, theme } from '../ui/theme'
import { GradientButton } from '../ui/walletKit'
import type { DeviceAuth, DeviceAuthSupport } from './deviceAuth.types'
import { fake } from './fakes'
import { TopLayer } from './TopLayer'

const device = fake<DeviceAuthSupport>('deviceAuth', {
  hardware: true,
  enrolled: true,
  secured: true,
  kinds: ['fingerprint'],
})

type Prompt = { reason: string; answer(failure?: string): void }

const usePrompts = create<{ waiting: Prompt[] }>()(() => ({ waiting: [] }))

/** A browser cannot ask for the finger of its user, so a prompt of our own stands in for it. */
export const authenticate: DeviceAuth['authenticate'] = (reason) =>
  new Promise((resolve, reject) => {
    if (!device.secured) return reject(new Error('not_enrolled'))
    const prompt: Prompt = {
      reason,
      answer(failure) {
        usePrompts.setState(({ waiting }) => ({ waiting: waiting.filter((one) => one !== prompt) }))
        if (failure) reject(new Error(failure))
        else resolve()
      },
    }
    usePrompts.setState(({ waiting }) => ({ waiting: [...waiting, prompt] }))
  })

export const deviceAuthSupport: DeviceAuth['deviceAuthSupport'] = async () => device

export function DeviceAuthHost() {
  const prompt = usePrompts((state) => state.waiting[0])
  return (
    <TopLayer
      visible={prompt !== undefined}
      level="prompt"
      onBack={() => prompt?.answer('user_cancel')}
    >
      {prompt && <PromptSheet prompt={prompt} />}
    </TopLayer>
  )
}

function PromptSheet({ prompt }: { prompt: Prompt }) {
  const t = useT()
  return (
    <View style={styles.screen}>
      <View role="dialog" aria-label={prompt.reason} style={styles.sheet} testID="device-auth">
        <View style={styles.finger}>
          <Icon name="faceid" size={32} color={theme.color.primary} />
        </View>
        <Text style={styles.reason}>{prompt.reason}</Text>
        <Text style={S.emptyText}>{t('浏览器中以此按钮代替指纹或面容')}</Text>
        <GradientButton
          label={t('验证')}
          height={48}
          onPress={() => prompt.answer()}
          style={{ marginTop: 8 }}
          testID="device-auth-confirm"
        />
        <LinkButton
          quiet
          label={t('取消')}
          onPress={() => prompt.answer('user_cancel')}
          testID="device-auth-cancel"
        />
      </View>
    </View>
  )
}

const { color, ff, radius } = theme

const styles = StyleSheet.create({
  // In the middle, so that the second half of a double tap on a button below cannot answer.
  screen: {
    flex: 1,
    justifyContent: 'center',
    padding: 20,
    backgroundColor: 'rgba(13,21,38,0.5)',
  },
  sheet: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: 360,
    alignItems: 'center',
    padding: 24,
    gap: 10,
    borderRadius: radius.xl,
    backgroundColor: color.surface,
  },
  finger: {
    width: 64,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 32,
    backgroundColor: color.primaryTint,
  },
  reason: { fontFamily: ff.bold, fontSize: 17, color: color.text, textAlign: 'center' },
})
