import { ApiError } from '../../api/ApiError'
import { Im, type NewMessage } from '../../api/im'
import { rememberTurn } from '../../api/sessionTurn'
import { humanError } from '../../ui/humanError'
import type { ChatActions, GetChat, SetChat } from './chatState'
import { addMessages, bump, changeMessages, setMessages } from './conversationEdits'
import { newClientId } from './newClientId'
import {
  type ChatMessage,
  type ContactBody,
  type FileBody,
  type ImageBody,
  type MediaType,
  mapMsg,
  readBody,
  type TokenBody,
  type VideoBody,
} from './records'
import { uploadMedia, uploadThumb } from './uploadMedia'

type Sends = Pick<
  ChatActions,
  | 'send'
  | 'sendToken'
  | 'sendContact'
  | 'sendCard'
  | 'sendImage'
  | 'sendVoice'
  | 'sendVideo'
  | 'sendFile'
  | 'forwardMessage'
  | 'retry'
>

/** The peer hears friends only. */
const FRIENDS_ONLY = 40314
const REFUSED: unknown[] = [40301, 40308, 40311, 40312]

type Copy = Pick<ChatMessage, 'convId' | 'type' | 'body' | 'clientMsgId'> &
  Partial<Pick<ChatMessage, 'replyTo' | 'mentions'>>
type MediaFields = Omit<ImageBody & VideoBody & FileBody, 'url'>

export function sends(set: SetChat, get: GetChat): Sends {
  const newId = () => newClientId(get().myId ?? 0)

  /** Shows at once what is on its way. */
  function show(copy: Copy) {
    const shown: ChatMessage = {
      replyTo: null,
      ...copy,
      senderId: get().myId ?? 0,
      createdAt: new Date().toISOString(),
      moderated: false,
      pending: true,
    }
    set(addMessages(copy.convId, [shown]))
  }

  async function post(message: NewMessage): Promise<ChatMessage> {
    const answer = await Im.send(message)
    if (!answer?.message) throw new Error('no answer')
    return mapMsg(answer.message)
  }

  const accept = (message: ChatMessage) =>
    set(addMessages(message.convId, [{ ...message, pending: false }]))

  /** The copy stays and offers another try, unless the service has the message after all. */
  function fail({ convId, clientMsgId }: Copy, failReason?: string) {
    const isCopy = (message: ChatMessage) => message.clientMsgId === clientMsgId
    const arrived = get().msgs[convId]?.some((each) => isCopy(each) && each.seq !== undefined)
    const failure = arrived ? {} : { failed: true, ...(failReason && { failReason }) }
    set(changeMessages(convId, isCopy, { pending: false, ...failure }))
  }

  const remove = (convId: number, clientMsgId: string) =>
    set(setMessages(convId, (held) => held.filter((each) => each.clientMsgId !== clientMsgId)))

  function refuse(copy: Copy, error: unknown) {
    const { code, message } = error instanceof ApiError ? error : {}
    const refused = REFUSED.includes(Number(code))
    if (!refused && Number(code) !== FRIENDS_ONLY) return fail(copy)
    remove(copy.convId, copy.clientMsgId)
    set(refused ? { sendNotice: message || '无法发送' } : { friendGateConv: copy.convId })
  }

  /** Every kind that is sent as it is: shown at once, then accepted or refused. */
  async function deliver(copy: Copy & { body: string }) {
    const isSameSession = rememberTurn()
    show(copy)
    const { replyTo, ...message } = copy
    try {
      const sent = await post({ ...message, ...(replyTo && { replyToSeq: replyTo.seq }) })
      if (!isSameSession()) return
      accept(sent)
      set(bump(sent, 0))
    } catch (error) {
      if (isSameSession()) refuse(copy, error)
    }
  }

  async function sendMedia(
    convId: number,
    type: MediaType,
    url: string,
    fields: Partial<MediaFields>,
    clientMsgId = newId(),
  ) {
    const isSameSession = rememberTurn()
    const copy = { convId, type, body: JSON.stringify({ url, ...fields }), clientMsgId }
    show(copy)
    try {
      const stored = await uploadMedia(type, url, fields)
      const isLocalImage = type === 'image' && !url.startsWith('data:')
      const thumb = isLocalImage ? await uploadThumb(url) : undefined
      // Nobody else's account sends it.
      if (!isSameSession()) return
      const body = JSON.stringify({ url: stored, ...fields, ...(thumb && { thumb }) })
      const sent = await post({ ...copy, body })
      if (!isSameSession()) return
      accept(sent)
      set(bump(sent, 0))
    } catch (error) {
      console.debug('[chat] sendMedia failed', type, error instanceof Error ? error.message : '')
      if (isSameSession()) fail(copy, humanError(error))
    }
  }

  /** The files are with the service already. */
  async function sendStoredMedia(copy: Copy) {
    const isSameSession = rememberTurn()
    show(copy)
    try {
      const sent = await post({ ...copy, body: copy.body ?? '' })
      if (!isSameSession()) return
      accept(sent)
      void get().loadConversations()
    } catch {
      if (isSameSession()) fail(copy)
    }
  }

  /** A card of somebody else's may lack anything; what is there is passed on. */
  async function sendCopyOf(convId: number, message: ChatMessage) {
    const { sendToken, sendContact, sendCard } = get()
    switch (message.type) {
      case 'token': {
        const token = readBody<'token'>(message)
        if (token) await sendToken(convId, token as TokenBody)
        break
      }
      case 'contact': {
        const contact = readBody<'contact'>(message)
        if (contact?.userId) {
          await sendContact(convId, { ...contact, userId: Number(contact.userId) })
        }
        break
      }
      case 'live': {
        const live = readBody<'live'>(message)
        if (live?.code) await sendCard(convId, 'live', { code: live.code })
        break
      }
      case 'group': {
        const group = readBody<'group'>(message)
        if (group?.convId) await sendCard(convId, 'group', { convId: Number(group.convId) })
        break
      }
      default: // The service writes the others.
    }
  }

  return {
    async send(convId, typed, quoted, clientMsgId = newId(), mentioned) {
      const text = typed.trim()
      if (!text) return
      const others = mentioned?.map(Number).filter((id) => id !== 0 && id !== get().myId)
      await deliver({
        convId,
        type: 'text',
        body: text,
        clientMsgId,
        replyTo: quoted ?? null,
        ...(mentioned?.length && { mentions: [...new Set(others)] }),
      })
    },

    async sendToken(convId, { chain, contract, symbol, name, logo }) {
      const body = JSON.stringify({ chain, contract, symbol, name, logo })
      await deliver({ convId, type: 'token', body, clientMsgId: newId() })
    },

    async sendContact(convId, { userId, handle = null, displayName = null, avatarUrl = null }) {
      const body = JSON.stringify({ userId, handle, displayName, avatarUrl } satisfies ContactBody)
      await deliver({ convId, type: 'contact', body, clientMsgId: newId() })
    },

    async sendCard(convId, type, target) {
      const isSameSession = rememberTurn()
      const body = JSON.stringify(target)
      try {
        const sent = await post({ convId, type, body, clientMsgId: newId() })
        if (isSameSession()) {
          accept(sent)
          set(bump(sent, 0))
        }
        return { ok: true }
      } catch (error) {
        return { ok: false, message: error instanceof Error ? error.message : '' }
      }
    },

    sendImage: (convId, url, w, h) => sendMedia(convId, 'image', url, { w, h }),
    sendVoice: (convId, url, durationMs) =>
      sendMedia(convId, 'voice', url, { dur: Math.round(durationMs / 1000) }),
    sendVideo: (convId, url, { dur, w, h, thumb }) =>
      sendMedia(convId, 'video', url, { dur, w, h, thumb }),
    sendFile: (convId, url, { name, size, mime }) =>
      sendMedia(convId, 'file', url, { name, size, mime }),

    async forwardMessage(convId, message) {
      const { type, body } = message
      if (type === 'text') await get().send(convId, body ?? '')
      else if (!isMedia(type)) await sendCopyOf(convId, message)
      else if (readBody(message)) {
        await sendStoredMedia({ convId, type, body, clientMsgId: newId() })
      }
    },

    async retry(convId, clientMsgId) {
      const copy = get().msgs[convId]?.find((each) => each.clientMsgId === clientMsgId)
      // A second tap finds the copy on its way again.
      if (!copy?.failed) return
      remove(convId, clientMsgId)
      const { type, body, replyTo, mentions } = copy
      if (type === 'text') {
        await get().send(convId, body ?? '', replyTo, clientMsgId, mentions)
      } else if (isMedia(type)) {
        const { url, ...fields } = readBody<'image' | 'video' | 'file'>(copy) ?? {}
        if (!url) return
        // A forwarded one has been with the service from the start.
        if (/^https?:/.test(url)) await sendStoredMedia({ convId, type, body, clientMsgId })
        else await sendMedia(convId, type, url, fields, clientMsgId)
      } else await sendCopyOf(convId, copy)
    },
  }
}

const isMedia = (type: ChatMessage['type']): type is MediaType =>
  ['image', 'voice', 'video', 'file'].includes(type)
