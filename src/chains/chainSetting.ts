import { chainRecord } from './chainTable'

/** Returns a chain's values in a setting such as "ETH=0x… EVM=0x…", by its key or its family. */
export const chainSetting = (setting: string, chain: string): string[] =>
  setting.split(/\s+/).flatMap((entry) => {
    const [name = '', named] = entry.split('=')
    return named && [chain, chainRecord(chain)?.family].includes(name) ? [named] : []
  })
