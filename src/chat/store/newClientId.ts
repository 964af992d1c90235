/** Names a message before the service has it; the service's copy carries the same id. */
export function newClientId(myId: number): string {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0')
  return `${myId}-${Date.now()}-${random}`
}
