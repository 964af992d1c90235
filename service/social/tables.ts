/*
 * Defines the tables and indexes for trades, posts, likes, comments and reports, and the number
 * from which profile IDs mean tracked traders. Posts can point to a trade by its ID, while
 * untold_trades lists the trades whose news is still waiting.
 */
import type { Database } from '../db'

/**
 * Profile IDs from this number on belong to tracked traders. They have no account, and all their data is
 * public.
 */
export const MIRROR = 5_000_000_000

/**
 * Can run again on a database that already has the tables, because each statement says "if not
 * exists". For the same reason a column added here doesn't reach a table that already exists; that
 * needs a separate change of the table.
 */
export function createTables(db: Database) {
  // The unique key of trades lets one source hold both a sale and a purchase, but each side of a
  // symbol only once per user. The partial index on cost_usd covers just the unsettled rows and
  // stays small. Likes have one row per item and user, with the state in "liked". SQLite follows
  // the "on delete cascade" rules only while foreign keys are enabled for the connection;
  // posts.trade_id has no such rule, so deleting a trade leaves its posts.
  db.exec(`
    -- Also what left a position without a trade, with the side "out". Nobody gets to see that.
    create table if not exists trades (
      id integer primary key autoincrement, user_id integer not null, source text not null,
      kind text not null, action text, symbol text not null, side text not null,
      chain text not null, contract text, token_key text, qty real not null,
      price_usd real not null, usd_value real not null, realized_usd real, market_cap_usd real,
      is_main integer not null, at integer not null, held_qty real not null default 0,
      avg_cost_usd real not null default 0,
      -- Where the position is kept: an address at the exchange; a coin is one position in all wallets.
      account text not null default '',
      fee_usd real not null default 0,
      -- Of the part that was sold; null until the trade is settled.
      cost_usd real,
      -- When it really was, which only its trader sees; the others learn of it at the time "at".
      done_at integer, unique (user_id, source, side, symbol));
    create index if not exists trades_of_user on trades (user_id, at, id);
    create index if not exists trades_of_coin on trades (user_id, symbol, at, id);
    create index if not exists trades_of_token on trades (token_key collate nocase, at, id);
    create index if not exists trades_by_time on trades (at, id);
    create index if not exists unsettled_trades on trades (user_id) where cost_usd is null;

    -- News whose time has not come.
    create table if not exists untold_trades (
      trade_id integer primary key references trades on delete cascade);

    create table if not exists posts (
      id integer primary key autoincrement, user_id integer not null, kind text not null,
      text text not null, trade_id integer, token_key text, symbol text, side text,
      quote_kind text, quote_id integer, redpacket_id integer, live_code text,
      at integer not null);
    create index if not exists posts_by_time on posts (at, id);
    create index if not exists posts_of_trade on posts (trade_id);
    create index if not exists posts_quoting on posts (quote_kind, quote_id);
    create index if not exists posts_with_packet on posts (redpacket_id)
      where redpacket_id is not null;

    create table if not exists social_likes (
      kind text not null, item_id integer not null, user_id integer not null,
      liked integer not null, primary key (kind, item_id, user_id)) without rowid;
    create table if not exists social_comments (
      id integer primary key autoincrement, kind text not null, item_id integer not null,
      user_id integer not null, text text not null, at integer not null);
    create index if not exists social_comments_of on social_comments (kind, item_id, id);
    create table if not exists social_reports (
      id integer primary key autoincrement,
      user_id integer not null references users on delete cascade, target_type text not null,
      target_id integer not null, reason text not null, at integer not null,
      unique (user_id, target_type, target_id));
  `)
}
