import { useSession } from '../../account/session'
import { ApiError } from '../../api/ApiError'
import { Im, type NewMessage } from '../../api/im'
import { humanError } from '../../ui/humanError'
import type { ChatActions, Sent } from './chatState'
import { addMessages, bump, changeMessages, setMessages } from './conversationEdits'
import { newClientId } from './newClientId'
import type { Turn } from './oneTurn'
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
import { sendingLines } from './sendingLines'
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
  | 'discard'
  | 'resend'
>

/** The peer hears friends only. */
const FRIENDS_ONLY = 40314
const REFUSED: unknown[] = [40301, 40308, 40311, 40312, FRIENDS_ONLY]
/** The message itself is at fault: sent again by itself it would only fail again. */
const FINAL: unknown[] = [400, 404, 409, 413]

/** So long the words that follow a picture wait for its upload. */
const PATIENCE_MS = 4000

type Copy = Pick<ChatMessage, 'convId' | 'type' | 'body' | 'clientMsgId'> &
  Partial<Pick<ChatMessage, 'replyTo' | 'mentions'>>
type MediaFields = Omit<ImageBody & VideoBody & FileBody, 'url'>

export function sends({ set, get, isOver }: Turn): Sends {
  const inLine = sendingLines()
  const myId = () => get().myId ?? useSession.getState().user?.id ?? 0
  const newId = () => newClientId(myId())

  /** Shows at once what is on its way. */
  function show(copy: Copy) {
    const shown: ChatMessage = {
      replyTo: null,
      ...copy,
      senderId: myId(),
      createdAt: new Date().toISOString(),
      moderated: false,
      pending: true,
    }
    set(addMessages(copy.convId, [shown]))
  }

  async function post(message: NewMessage): Promise<ChatMessage> {
    // Nobody else's account sends it.
    if (isOver()) throw new Error('signed out')
    const answer = await Im.send(message)
    if (!answer?.message) throw new Error('no answer')
    return mapMsg(answer.message)
  }

  const accept = (message: ChatMessage) =>
    set(addMessages(message.convId, [{ ...message, pending: false }]))

  /** The copy stays and offers another try, unless the service has the message after all. */
  function fail({ convId, clientMsgId }: Copy, error: unknown, failReason?: string): Sent {
    // Only the answer was lost: somebody has read it, and it has vanished since.
    if (error instanceof ApiError && error.status === 410) {
      remove(convId, clientMsgId)
      return 'sent'
    }
    const isCopy = (message: ChatMessage) => message.clientMsgId === clientMsgId
    const arrived = get().msgs[convId]?.some((each) => isCopy(each) && each.seq !== undefined)
    const failure = arrived ? {} : { failed: true, ...(failReason && { failReason }) }
    set(changeMessages(convId, isCopy, { pending: false, ...failure }))
    return arrived ? 'sent' : 'failed'
  }

  const remove = (convId: number, clientMsgId: string) =>
    set(setMessages(convId, (held) => held.filter((each) => each.clientMsgId !== clientMsgId)))

  /**
   * Sends what is shown already, after all that was written before it. `whenRefused` says what then
   * becomes of the copy.
   */
  async function deliver(
    copy: Copy & { body: string },
    whenRefused: 'remove' | 'keep' = 'remove',
  ): Promise<Sent> {
    const { replyTo, ...message } = copy
    try {
      const sent = await inLine(copy.convId, () =>
        post({ ...message, ...(replyTo && { replyToSeq: replyTo.seq }) }),
      )
      accept(sent)
      set(bump(sent, 0))
      return 'sent'
    } catch (error) {
      const { code, message: reason } = error instanceof ApiError ? error : {}
      if (!REFUSED.includes(Number(code))) {
        const isFinal = error instanceof ApiError && FINAL.includes(error.status)
        return fail(copy, error, isFinal ? reason : undefined)
      }
      const refused = reason || '无法发送'
      if (whenRefused === 'remove') remove(copy.convId, copy.clientMsgId)
      else fail(copy, error, refused)
      return { refused, friendsOnly: Number(code) === FRIENDS_ONLY }
    }
  }

  /** Something new: what failed before it goes first. */
  function begin(copy: Copy) {
    resendFailed(copy.convId)
    show(copy)
  }

  const beginAndDeliver = (copy: Copy & { body: string }) => {
    begin(copy)
    return deliver(copy)
  }

  async function sendMedia(
    convId: number,
    type: MediaType,
    url: string,
    fields: Partial<MediaFields>,
    clientMsgId = newId(),
  ): Promise<Sent> {
    const copy = { convId, type, body: JSON.stringify({ url, ...fields }), clientMsgId }
    begin(copy)

    async function store() {
      const stored = await uploadMedia(type, url, fields)
      const isLocalImage = type === 'image' && !url.startsWith('data:')
      const thumb = isLocalImage ? await uploadThumb(url) : undefined
      return JSON.stringify({ url: stored, ...fields, ...(thumb && { thumb }) })
    }
    try {
      const stored = store()
      const inTime = Promise.race([stored.catch(() => null), pause(PATIENCE_MS)])
      const early = await inLine(convId, async () => {
        const body = await inTime
        return body && post({ ...copy, body })
      })
      const body = await stored
      const sent = early || (await inLine(convId, () => post({ ...copy, body })))
      accept(sent)
      set(bump(sent, 0))
      return 'sent'
    } catch (error) {
      console.debug('[chat] sendMedia failed', type, error instanceof Error ? error.message : '')
      return fail(copy, error, humanError(error))
    }
  }

  /** The files are with the service already. */
  async function sendStoredMedia(copy: Copy): Promise<Sent> {
    begin(copy)
    try {
      const sent = await inLine(copy.convId, () => post({ ...copy, body: copy.body ?? '' }))
      accept(sent)
      void get().loadConversations()
      return 'sent'
    } catch (error) {
      return fail(copy, error)
    }
  }

  /** A card of somebody else's may lack anything; what is there is passed on. */
  async function sendCopyOf(convId: number, message: ChatMessage): Promise<Sent> {
    const { sendToken, sendContact, sendCard } = get()
    switch (message.type) {
      case 'token': {
        const token = readBody<'token'>(message)
        return token ? sendToken(convId, token as TokenBody) : 'failed'
      }
      case 'contact': {
        const contact = readBody<'contact'>(message)
        if (!contact?.userId) return 'failed'
        return sendContact(convId, { ...contact, userId: Number(contact.userId) })
      }
      case 'live': {
        const live = readBody<'live'>(message)
        if (!live?.code) return 'failed'
        return (await sendCard(convId, 'live', { code: live.code })).ok ? 'sent' : 'failed'
      }
      case 'group': {
        const group = readBody<'group'>(message)
        if (!group?.convId) return 'failed'
        const target = { convId: Number(group.convId) }
        return (await sendCard(convId, 'group', target)).ok ? 'sent' : 'failed'
      }
      default: // The service writes the others.
        return 'failed'
    }
  }

  /**
   * Words and cards that found no connection go out before anything newer, under the ids that the
   * service may know already. What was refused does so only when it is asked for.
   */
  function resendFailed(convId: number, asked?: string): Map<string, Promise<Sent>> {
    const unsent = (get().msgs[convId] ?? []).filter(
      ({ type, failed, failReason, clientMsgId }) =>
        failed && !isMedia(type) && (!failReason || clientMsgId === asked),
    )
    return new Map(
      unsent.map(({ type, body, clientMsgId, replyTo, mentions }) => {
        const copy = { convId, type, body: body ?? '', clientMsgId, replyTo, mentions }
        remove(convId, clientMsgId)
        show(copy)
        return [clientMsgId, deliver(copy, 'keep')]
      }),
    )
  }

  return {
    async send(convId, typed, quoted, clientMsgId = newId(), mentioned) {
      const text = typed.trim()
      if (!text) return 'failed'
      const others = mentioned?.map(Number).filter((id) => id !== 0 && id !== get().myId)
      return beginAndDeliver({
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
      return beginAndDeliver({ convId, type: 'token', body, clientMsgId: newId() })
    },

    async sendContact(convId, { userId, handle = null, displayName = null, avatarUrl = null }) {
      const body = JSON.stringify({ userId, handle, displayName, avatarUrl } satisfies ContactBody)
      return beginAndDeliver({ convId, type: 'contact', body, clientMsgId: newId() })
    },

    async sendCard(convId, type, target) {
      const body = JSON.stringify(target)
      resendFailed(convId)
      try {
        const card = { convId, type, body, clientMsgId: newId() }
        const send = () => inLine(convId, () => post(card))
        // Nothing stays to be tapped again. When only the answer was lost, the service knows the id.
        const sent = await send().catch((error) => {
          if (error instanceof ApiError && error.status < 500) throw error
          return send()
        })
        accept(sent)
        set(bump(sent, 0))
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
      if (type === 'text') return get().send(convId, body ?? '')
      if (!isMedia(type)) return sendCopyOf(convId, message)
      if (!readBody(message)) return 'failed'
      return sendStoredMedia({ convId, type, body, clientMsgId: newId() })
    },

    async retry(convId, clientMsgId) {
      const copy = get().msgs[convId]?.find((each) => each.clientMsgId === clientMsgId)
      // A second tap finds the copy on its way again.
      if (!copy?.failed) return 'sent'
      const { type, body } = copy
      if (!isMedia(type)) return resendFailed(convId, clientMsgId).get(clientMsgId) ?? 'failed'
      remove(convId, clientMsgId)
      const { url, ...fields } = readBody<'image' | 'video' | 'file'>(copy) ?? {}
      if (!url) return 'failed'
      // A forwarded one has been with the service from the start.
      if (/^https?:/.test(url)) return sendStoredMedia({ convId, type, body, clientMsgId })
      return sendMedia(convId, type, url, fields, clientMsgId)
    },

    discard(convId, clientMsgId) {
      // It may have been sent again meanwhile.
      const isIt = (each: ChatMessage) => each.clientMsgId === clientMsgId && each.failed === true
      set(setMessages(convId, (held) => held.filter((each) => !isIt(each))))
    },

    resend() {
      for (const convId of Object.keys(get().msgs)) resendFailed(Number(convId))
    },
  }
}

const pause = (ms: number) => new Promise<null>((resolve) => setTimeout(resolve, ms, null))

/**
 * What is on its way, waits for a connection or can be sent again with a tap. A file may be gone by
 * then: its message says so instead of vanishing.
 */
export const unsentOf = (messages: readonly ChatMessage[]) =>
  messages.filter(
    ({ seq, pending, failed, failReason, type }) =>
      seq === undefined && (pending || (failed && (!failReason || isMedia(type)))),
  )

const isMedia = (type: ChatMessage['type']): type is MediaType =>
  ['image', 'voice', 'video', 'file'].includes(type)
