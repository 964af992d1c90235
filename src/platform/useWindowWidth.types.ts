/** How wide the app is. In a browser that is its column, not the window. */
export type UseWindowWidth = () => number
