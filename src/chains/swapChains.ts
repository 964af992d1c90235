import { getChains } from './catalogue'
import { isAlive } from './chainTable'

/** Returns the chains on which the app can swap. */
export const swapChains = (chains = getChains()): string[] =>
  [...chains.filter(({ family }) => family === 'EVM').map(({ key }) => key), 'SOL', 'TRX'].filter(
    isAlive,
  )
