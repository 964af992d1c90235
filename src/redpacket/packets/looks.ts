/** The colours of red packets, wherever they lie. */
export const RP = { red: '#D93A3F', faded: '#C98A8C', gold: '#F5C76A' }

export const modeText = (mode: string) => (mode === 'random' ? '拼手气' : '普通红包')

/** Nobody can grab from it any more. */
export const isOver = (status: string | undefined) =>
  ['finished', 'expired', 'ended', 'failed'].includes(status ?? '')

const RECEIVER = new Map<string | undefined, string>([
  ['active', '等待 {name} 领取'],
  ['finished', '{name} 领到了红包'],
])

/** What the sender of a packet for one friend reads of them. */
export const receiverText = (status?: string) => RECEIVER.get(status)

const SCENES = new Map<string | undefined, string>([
  ['group', '群聊'],
  ['dm', '私聊'],
  ['feed', '动态'],
  ['live', '直播'],
])

/** Where a packet was sent; empty for a place that this version does not know. */
export const sceneText = (scene?: string): string => SCENES.get(scene) ?? ''
