/** Creates the id by which the service recognises duplicates of a message. */
export function newClientId(myId: number): string {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0')
  return `${myId}-${Date.now()}-${random}`
}
