import { AppState } from 'react-native'
import { translate, useI18n } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { ota, reloadApp } from '../../../platform/updates'

const FIRST_CHECK_MS = 8000
const PAUSE_MS = 30 * 60_000

let started = false
let checking = false
let lastCheck = 0
let prompted = false

/** Looks for new script code: soon after the start, then whenever the user comes back. */
export function startOta() {
  if (started || !ota.enabled) return
  started = true
  setTimeout(() => void checkOta(true), FIRST_CHECK_MS)
  AppState.addEventListener('change', (state) => {
    if (state === 'active') void checkOta()
  })
}

export async function checkOta(force = false) {
  if (!ota.enabled || checking) return
  if (!force && Date.now() - lastCheck < PAUSE_MS) return
  checking = true
  lastCheck = Date.now()
  try {
    const found = await ota.check()
    if (found) {
      await ota.fetch()
      if (found.criticalIndex > ota.criticalIndex) promptRestart()
    }
  } catch {
    // The next return to the app tries again.
  }
  checking = false
}

function promptRestart() {
  if (prompted) return
  prompted = true
  const { lang } = useI18n.getState()
  const t = (text: string) => translate(lang, text)
  Alert.alert(t('新版本已准备好'), t('本次更新包含重要修复,重启后生效,大约需要几秒钟。'), [
    { text: t('稍后'), style: 'cancel' },
    { text: t('立即重启'), onPress: () => void reloadApp().catch(() => {}) }, // stays as it is
  ])
}
