/** For the first screen, which loads these libraries later. Other screens import the codecs directly. */
export const loadChainCodecs = () => import('./codecs')
