/*
 * Simulates the phone's prompt with a dialog. `authenticate` adds a prompt to a shared list and
 * returns a promise, `DeviceAuthHost` shows the first in the list, and its buttons settle that
 * promise. The host must be mounted, or the promise stays pending.
 */
import { View } from 'react-native'
import { create } from 'zustand'
import { useT } from '../i18n/i18n'
import { EmptyState } from '../ui/EmptyState'
import { LinkButton } from '../ui/LinkButton'
import { GradientButton } from '../ui/walletKit'
import { dialog } from './alert.web'
import type { DeviceAuth, DeviceAuthSupport } from './deviceAuth.types'
import { fake } from './fakes'
import { TopLayer } from './TopLayer'

/**
 * A test can replace single values, for example `secured: false` to make `authenticate` fail at
 * once.
 */
const device = fake<DeviceAuthSupport>('deviceAuth', {
  hardware: true,
  enrolled: true,
  secured: true,
  kinds: ['fingerprint'],
})

/**
 * `answer()` means success; a text means failure and becomes the message of the error.
 */
type Prompt = { reason: string; answer(failure?: string): void }

const usePrompts = create<{ waiting: Prompt[] }>()(() => ({ waiting: [] }))

/** Browsers have no such prompt, so this dialog simulates it. */
export const authenticate: DeviceAuth['authenticate'] = (reason) =>
  new Promise((resolve, reject) => {
    if (!device.secured) return reject(new Error('not_enrolled'))
    const prompt: Prompt = {
      reason,
      answer(failure) {
        // Compares the objects and not their reasons, so two prompts with the same reason stay
        // separate.
        usePrompts.setState(({ waiting }) => ({
          waiting: waiting.filter((other) => other !== prompt),
        }))
        if (failure) reject(new Error(failure))
        else resolve()
      },
    }
    usePrompts.setState(({ waiting }) => ({ waiting: [...waiting, prompt] }))
  })

/**
 * Returns the fake itself, so values that a test changes later show up here too.
 */
export const deviceAuthSupport: DeviceAuth['deviceAuthSupport'] = async () => device

export function DeviceAuthHost() {
  // The oldest prompt comes first; answering it brings up the next one.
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

/**
 * Cancelling here gives the same "user_cancel" as going back in the layer around it.
 */
function PromptSheet({ prompt }: { prompt: Prompt }) {
  const t = useT()
  return (
    // Centred, so that a double tap on the button below can't confirm it.
    <View style={dialog.screen}>
      <View role="dialog" aria-label={prompt.reason} style={dialog.card} testID="device-auth">
        <View style={{ marginVertical: -24 }}>
          <EmptyState
            icon="faceid"
            title={prompt.reason}
            text={t('浏览器中以此按钮代替指纹或面容')}
          />
        </View>
        <GradientButton
          label={t('验证')}
          onPress={() => prompt.answer()}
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
