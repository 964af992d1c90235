/*
 * Looks for a newer version when tapped and shows the result. A found update stays in state and
 * keeps the dialog open until the user postpones it; other results are brief messages.
 */
import { useState } from 'react'
import { useT } from '../../i18n/i18n'
import { showMessage } from '../../ui/dialogs'
import { Row } from '../../ui/rows'
import { useBusy } from '../../ui/useBusy'
import { checkForUpdate, type UpdateInfo } from './updates/checkForUpdate'
import { UpdateDialog } from './updates/UpdateDialog'

/** Checks for a newer version, even if the service doesn't announce it at startup. */
export function UpdateRow() {
  const t = useT()
  const { busy, run } = useBusy()
  const [offer, setOffer] = useState<UpdateInfo | null>(null)

  async function check() {
    const found = await checkForUpdate()
    // Three outcomes: a newer version opens the dialog, a result without one means up to date, and
    // no result counts as a failed check.
    if (found?.hasNewer) return setOffer(found)
    const [title, message] = found
      ? ['已是最新版本', '当前已是最新版本，无需更新。']
      : ['检查失败', '无法连接到服务器，请稍后重试。']
    void showMessage(t(title), t(message))
  }

  return (
    <>
      <Row title={t(busy ? '检查中…' : '检查更新')} onPress={() => void run(check)} />
      {offer && <UpdateDialog offer={offer} onLater={() => setOffer(null)} />}
    </>
  )
}
