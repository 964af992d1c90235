import { CHAINS } from './catalogue'
import { isAlive } from './chainTable'

/** Returns the chains on which the app can swap. */
export const swapChains = (chains = CHAINS): string[] =>
  [...chains.filter(({ family }) => family === 'EVM').map(({ key }) => key), 'SOL', 'TRX'].filter(
    isAlive,
  )
