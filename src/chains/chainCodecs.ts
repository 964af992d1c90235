/** For what the first screen may need: the libraries behind it come later. Screens import the codecs themselves. */
export const loadChainCodecs = () => import('./codecs')
