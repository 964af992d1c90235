/** Keeps a live room's sound and connection going while another app is in front, under a notice. */
export type LiveService = {
  /** Only while the app is in front. Answers whether it runs; a second call changes the notice. */
  start(notice: { title: string; text: string; channelName: string; mic: boolean }): boolean
  stop(): void
}
