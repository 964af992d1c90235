import { AppState } from 'react-native'
import { translated } from '../../../i18n/i18n'
import { ota, reloadApp } from '../../../platform/updates'
import { askToConfirm } from '../../../ui/dialogs'

const FIRST_CHECK_MS = 8000
const PAUSE_MS = 30 * 60_000

let started = false
let checking = false
let lastCheck = 0
let prompted = false

/** Checks for over-the-air updates shortly after the start, and whenever the user returns to the app. */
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
      if (found.criticalIndex > ota.criticalIndex) void promptRestart()
    }
  } catch {
    // Retried when the user returns to the app.
  }
  checking = false
}

async function promptRestart() {
  if (prompted) return
  prompted = true
  const title = translated('新版本已准备好')
  const message = translated('本次更新包含重要修复,重启后生效,大约需要几秒钟。')
  const isConfirmed = await askToConfirm(title, message, translated('立即重启'), {
    no: translated('稍后'),
  })
  if (isConfirmed) await reloadApp().catch(() => {}) // keep the running version
}
