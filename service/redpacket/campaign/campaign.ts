/** A row of the `campaigns` table. */
export type Campaign = {
  code: string
  creator_id: number
  /** Total in base units. */
  units: string
  slots: number
  mode: 'random' | 'equal'
  created_at: string
  ends_at: string
  new_users_only: number
  /** Number of friends to invite before claiming. 0: no such condition. */
  invite_min: number
  invite_mode: 'registered' | 'qualified'
  tg_groups: string
  x_targets: string
  /**
   * The address that will pay, and that gets the unclaimed rest. Earlier app versions don't send it. Then it
   * stays empty until one of the creator's wallets pays.
   */
  sender: string
  /** The address that paid. Null until the chain has confirmed the payment. */
  payer: string | null
  /** 1 while nothing is left to pay out or return: before the payment and after the end. */
  is_closed: number
  /** The address that holds the campaign's money. */
  pot: string
}

export const campaignTables = `
  create table if not exists campaigns (
    code text primary key, creator_id integer not null, units text not null,
    slots integer not null, mode text not null, created_at text not null, ends_at text not null,
    new_users_only integer not null, invite_min integer not null, invite_mode text not null,
    tg_groups text not null, x_targets text not null, payer text,
    is_closed integer not null default 0, pot text not null default '',
    sender text not null default '');
  create table if not exists campaign_payments (
    id integer primary key, code text not null, user_id integer, address text,
    units text not null, is_late integer not null default 0);
  create index if not exists shares_without_wallet on campaign_payments (id)
    where address is null and is_late = 0;
  create index if not exists open_campaigns on campaigns (ends_at) where is_closed = 0;
  create index if not exists campaigns_by_pot on campaigns (pot);
  create index if not exists campaigns_of on campaigns (creator_id);
  create unique index if not exists campaign_share_by_user on campaign_payments (code, user_id);
  create index if not exists campaign_shares_of_user on campaign_payments (user_id);
  create unique index if not exists campaign_share_by_address
    on campaign_payments (code, lower(address)) where user_id is not null;
`
