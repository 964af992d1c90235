/**
 * Calculations for margin trading. Money counts millionths of a USDC, and quantities millionths of the asset
 * ("lots"), so that lots multiplied by a price in USDC are money.
 */
export const UNIT = 1_000_000
export const inWhole = (units: number) => units / UNIT

/** Lots and cost are negative for a short position. */
export type Position = {
  lots: number
  /** The price of all lots. Negative if they were sold. */
  cost: number
  /** The average over all trades, so that each part keeps its original margin. */
  leverage: number
}

const worth = (lots: number, price: number) => Math.round(lots * price)

/** Returns the position after a trade, and the realized profit. `lots` is negative for a sale. */
export function applyTrade(
  before: Position | null,
  lots: number,
  price: number,
  leverage: number,
): { position: Position | null; realised: number } {
  const added = { lots, cost: worth(lots, price), leverage }
  if (!before) return { position: added, realised: 0 }
  if (before.lots > 0 === lots > 0) {
    const cost = before.cost + added.cost
    const margin = before.cost / before.leverage + added.cost / leverage
    // The margin of tiny positions can be 0.
    const position = { lots: before.lots + lots, cost, leverage: cost / margin || leverage }
    return { position, realised: 0 }
  }
  if (Math.abs(lots) > Math.abs(before.lots)) {
    const rest = lots + before.lots
    return {
      position: { lots: rest, cost: worth(rest, price), leverage },
      realised: worth(before.lots, price) - before.cost,
    }
  }
  const left = before.lots + lots
  // The last part gets the rounding error, so that closing in parts loses nothing.
  const costLeft = Math.round((before.cost * left) / before.lots)
  return {
    position: left === 0 ? null : { ...before, lots: left, cost: costLeft },
    realised: worth(-lots, price) - (before.cost - costLeft),
  }
}

export type Held = { position: Position; mark: number; maxLeverage: number }

export const profitOf = ({ position, mark }: Held) => worth(position.lots, mark) - position.cost
export const marginOf = ({ cost, leverage }: Position) => Math.ceil(Math.abs(cost) / leverage)

/** The maintenance margin is half of the initial margin at maximum leverage. */
const maintenanceShare = (maxLeverage: number) => 1 / (2 * maxLeverage)
export const maintenanceOf = ({ position, mark, maxLeverage }: Held) =>
  Math.ceil(Math.abs(position.lots) * mark * maintenanceShare(maxLeverage))

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

/** Returns the equity and margins of an account. Its positions share them. `reserved` is for open orders. */
export function standing(
  { balance, bonus }: { balance: number; bonus: number },
  held: Held[],
  reserved: number,
) {
  const unrealised = sum(held.map(profitOf))
  const equity = balance + unrealised
  const used = sum(held.map(({ position }) => marginOf(position))) + reserved
  return {
    unrealised,
    equity,
    maintenance: sum(held.map(maintenanceOf)),
    /** Negative if the losses exceed the free margin. */
    free: equity - used,
    /** Excludes trial funds and unrealized profits. */
    withdrawable: Math.max(0, Math.min(balance - bonus, Math.min(balance, equity) - used)),
  }
}

/** Returns the mark price at which the position is liquidated, or null if there is none. */
export function liquidationPrice(
  held: Held,
  { equity, maintenance }: { equity: number; maintenance: number },
): number | null {
  const { position, mark, maxLeverage } = held
  const spare = equity - (maintenance - maintenanceOf(held))
  const { lots } = position
  const price = (lots * mark - spare) / (lots - Math.abs(lots) * maintenanceShare(maxLeverage))
  return price > 0 ? Number(price.toPrecision(6)) : null
}
