let turn = 0

/** Somebody signs in or out: whatever was asked before belongs to the past. */
export function beginTurn(): void {
  turn++
}

/**
 * Call it before waiting. The function it returns tells afterwards whether the same session still
 * runs; if not, what arrived belongs to somebody who is no longer signed in.
 */
export function rememberTurn(): () => boolean {
  const remembered = turn
  return () => turn === remembered
}
