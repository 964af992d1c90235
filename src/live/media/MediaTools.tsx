/** The connection row's buttons for sharing the screen and for choosing what the room plays. */
export function MediaTools() {
  return null
}
