/*
 * Holds the state and the actions for making a group, without any rendering. Inputs change the
 * form through `enter`, and `changePicture` adds the URL of an uploaded picture the same way.
 * `create` validates, sends the form, reloads the conversations and then hands the id and title to
 * `onCreated`, which decides where to go. Errors in either action are caught and shown as alerts,
 * so the form stays as it was.
 */
import { useState } from 'react'
import { type GroupToken, Im, type JoinMode } from '../../../api/im'
import { requestId } from '../../../api/transport'
import { fmtT, useT } from '../../../i18n/i18n'
import { Alert } from '../../../platform/alert'
import { humanError } from '../../../ui/humanError'
import { toast } from '../../../ui/toast'
import { useBusy } from '../../../ui/useBusy'
import { useChat } from '../../store/useChat'
import { INVITED } from '../info/inviteResult'
import { pickGroupPicture } from '../pickGroupPicture'

type Form = {
  name: string
  intro: string
  avatarUrl?: string
  joinMode: JoinMode
  discoverable: boolean
  token: GroupToken | null
  /** In the order in which they were chosen. */
  memberUserIds: number[]
}

const EMPTY: Form = {
  name: '',
  intro: '',
  joinMode: 'public',
  discoverable: false,
  token: null,
  memberUserIds: [],
}

/** A group that is being made. What was entered stays until the service has taken it. */
export function useGroupForm(onCreated: (convId: number, title: string) => void) {
  const t = useT()
  const [form, setForm] = useState(EMPTY)
  // When the answer is lost, the next try finds the group that is there already.
  const [clientId] = useState(requestId)
  // Separate from `picture.busy`, which also covers the time in which the user is still choosing a
  // picture.
  const [isUploading, setIsUploading] = useState(false)
  const picture = useBusy()
  const creation = useBusy()
  const enter = (part: Partial<Form>) => setForm((now) => ({ ...now, ...part }))

  async function changePicture() {
    try {
      const data = await pickGroupPicture()
      if (!data) return
      setIsUploading(true)
      const { url } = await Im.upload(data)
      if (url) enter({ avatarUrl: url })
    } catch (error) {
      Alert.alert(t('上传失败'), humanError(error))
    } finally {
      // Runs on every way out, including a cancelled choice, where the flag was never set.
      setIsUploading(false)
    }
  }

  async function create() {
    const { name, intro, ...rest } = form
    // A minimum of zero is refused like a missing one. Other modes skip this check, even if a
    // token is set.
    if (rest.joinMode === 'token' && !rest.token?.min) {
      return Alert.alert(t('请先设置群代币'), t('持币加入需要设置代币与最低持仓'))
    }
    const title = name.trim() || t('群聊')
    try {
      const { convId, invited: n } = await Im.createConversation({
        type: 'group',
        clientId,
        title,
        intro: intro.trim() || undefined,
        ...rest,
      })
      await useChat.getState().loadConversations()
      if (convId) onCreated(Number(convId), title)
      if (n) toast(fmtT(t(INVITED), { n }), 4000)
    } catch (error) {
      Alert.alert(t('创建失败', '群聊创建失败'), humanError(error))
    }
  }

  return {
    form,
    enter,
    isUploading,
    isCreating: creation.busy,
    // The two actions have their own busy states, so an upload doesn't make `isCreating` true.
    changePicture: () => picture.run(changePicture),
    create: () => creation.run(create),
  }
}
