import { CHAINS } from './catalogue'
import { isAlive } from './chainTable'

/** Where the app exchanges coins. */
export const swapChains = (chains = CHAINS): string[] =>
  [...chains.filter(({ family }) => family === 'EVM').map(({ key }) => key), 'SOL', 'TRX'].filter(
    isAlive,
  )
