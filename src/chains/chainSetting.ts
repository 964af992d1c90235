import { chainRecord } from './chainTable'

/** What a setting names for a chain, by its key or for all of its family: "ETH=0x… EVM=0x…". */
export const chainSetting = (setting: string, chain: string): string[] =>
  setting.split(/\s+/).flatMap((entry) => {
    const [name = '', named] = entry.split('=')
    return named && [chain, chainRecord(chain)?.family].includes(name) ? [named] : []
  })
