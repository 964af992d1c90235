/*
 * The bridge program of the local Solana chain. It receives the payment for coins on another chain, like
 * Exchange.sol on the EVM chains. bridgeProgram.ts contains the compiled program.
 */
typedef unsigned char byte;
typedef unsigned long long u64;

struct account { byte *key; u64 *coins; u64 length; byte *data; byte *program; u64 epoch; byte signs, changes, runs; };
struct place { byte *key; byte changes, signs; };
struct call { byte *program; struct place *places; u64 count; byte *data; u64 length; };
struct text { byte *start; u64 length; };

u64 sol_invoke_signed_c(struct call *, struct account *, u64 count, void *seeds, u64 seedCount);
u64 sol_keccak256(struct text *, u64 count, byte *digest);

enum { WALLET, DEPOSIT, PROGRAM, SOURCE, MOST };
enum { MALFORMED = 1, WRONG_PLACE, WRONG_PROGRAM };

/* The instruction: 1 byte for the method, 8 for the amount, and five words that describe the payout. */
#define ARRIVAL 9
#define LENGTH (ARRIVAL + 5 * 32)
/* Bytes reserved behind the data of each account, by which it can grow. */
#define ROOM 10240

static int isSame(byte *one, byte *other) {
  for (int i = 0; i < 4; i++)
    if (((u64 *)one)[i] != ((u64 *)other)[i]) return 0;
  return 1;
}

u64 entrypoint(byte *input) {
  struct account accounts[MOST];
  u64 count = *(u64 *)input;
  if (count != SOURCE && count != MOST) return MALFORMED;
  input += 8;
  for (u64 i = 0; i < count; i++) {
    if (input[0] != 255) return MALFORMED; /* duplicate account */
    struct account *one = accounts + i;
    one->signs = input[1];
    one->changes = input[2];
    one->runs = input[3];
    one->key = input + 8;
    one->program = input + 40;
    one->coins = (u64 *)(input + 72);
    one->length = *(u64 *)(input + 80);
    one->data = input + 88;
    input += (88 + one->length + ROOM + 7) & ~7ull;
    one->epoch = *(u64 *)input;
    input += 8;
  }
  byte *data = input + 8;
  if (*(u64 *)input != LENGTH || data[0] != 1) return MALFORMED;

  /* The deposit address is the hash of the payout data, so that nobody has a key for it. */
  u64 deposit[4];
  struct text arrival = {data + ARRIVAL, LENGTH - ARRIVAL};
  sol_keccak256(&arrival, 1, (byte *)deposit);

  int isToken = count == MOST;
  u64 none[4] = {0, 0, 0, 0};
  u64 tokens[4] = {0x93a165d7e1f6dd06, 0xac79ebce46e1cbd9, 0x91375b5fed85b41c, 0xa900ff7e85f58c3a};
  if (!isSame(accounts[PROGRAM].key, (byte *)(isToken ? tokens : none))) return WRONG_PROGRAM;
  /* The data of a token account start with its mint, followed by its owner. */
  if (isToken && accounts[DEPOSIT].length < 64) return WRONG_PLACE;
  byte *holder = isToken ? accounts[DEPOSIT].data + 32 : accounts[DEPOSIT].key;
  if (!isSame(holder, (byte *)deposit)) return WRONG_PLACE;

  struct place places[3] = {
    {accounts[isToken ? SOURCE : WALLET].key, 1, !isToken},
    {accounts[DEPOSIT].key, 1, 0},
    {accounts[WALLET].key, 0, 1},
  };
  byte transfer[12] = {isToken ? 3 : 2, 0, 0, 0};
  for (int i = 0; i < 8; i++) transfer[(isToken ? 1 : 4) + i] = data[1 + i];
  struct call call = {accounts[PROGRAM].key, places, isToken ? 3 : 2, transfer, isToken ? 9 : 12};
  return sol_invoke_signed_c(&call, accounts, count, 0, 0);
}
