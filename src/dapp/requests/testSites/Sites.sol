// SPDX-License-Identifier: MIT
pragma solidity ^0.8.20;

/// One contract of each kind that wallets meet, all holding something of the same owner. Only Trap is dishonest.
/// contracts.ts contains the compiled form of Town.

contract Coin {
    string public symbol;
    uint8 public constant decimals = 18;
    uint256 public totalSupply;
    address internal immutable maker = msg.sender;
    mapping(address => uint256) public balanceOf;
    mapping(address => mapping(address => uint256)) public allowance;

    event Transfer(address indexed from, address indexed to, uint256 value);
    event Approval(address indexed owner, address indexed spender, uint256 value);

    /// Older tokens also emit an event for the rest of an allowance. SILV doesn't.
    bool private immutable reportsRest;

    constructor(string memory called) {
        symbol = called;
        reportsRest = keccak256(bytes(called)) != keccak256("SILV");
    }

    modifier onlyMaker() {
        require(msg.sender == maker);
        _;
    }

    function give(address to, uint256 units) external onlyMaker {
        move(address(0), to, units);
    }

    function take(address from, uint256 units) external onlyMaker {
        move(from, address(0), units);
    }

    /// Sets an allowance that the owner has approved earlier.
    function approveFor(address owner, address spender, uint256 units) external onlyMaker {
        allowance[owner][spender] = units;
    }

    function approve(address spender, uint256 units) external returns (bool) {
        allowance[msg.sender][spender] = units;
        emit Approval(msg.sender, spender, units);
        return true;
    }

    /// Accepts any signature, because the tests don't sign.
    function permit(address owner, address spender, uint256 units, uint256, uint8, bytes32, bytes32) external {
        allowance[owner][spender] = units;
        emit Approval(owner, spender, units);
    }

    function transfer(address to, uint256 units) external returns (bool) {
        move(msg.sender, to, units);
        return true;
    }

    function transferFrom(address from, address to, uint256 units) external returns (bool) {
        allowance[from][msg.sender] -= units;
        if (reportsRest) emit Approval(from, msg.sender, allowance[from][msg.sender]);
        move(from, to, units);
        return true;
    }

    function move(address from, address to, uint256 units) internal {
        if (from == address(0)) totalSupply += units;
        else balanceOf[from] -= units;
        if (to == address(0)) totalSupply -= units;
        else balanceOf[to] += units;
        emit Transfer(from, to, units);
    }
}

/// A wrapped native coin with delegated votes.
contract Wrapped is Coin("WRAP") {
    mapping(address => address) public delegates;

    event Deposit(address indexed to, uint256 units);
    event Withdrawal(address indexed from, uint256 units);
    event DelegateChanged(address indexed owner, address indexed from, address indexed to);

    function deposit() public payable {
        balanceOf[msg.sender] += msg.value;
        emit Deposit(msg.sender, msg.value);
    }

    receive() external payable {
        deposit();
    }

    /// Wraps coins for another recipient.
    function depositTo(address to) external payable {
        move(address(0), to, msg.value);
    }

    function withdraw(uint256 units) external {
        balanceOf[msg.sender] -= units;
        emit Withdrawal(msg.sender, units);
        payable(msg.sender).transfer(units);
    }

    function delegate(address to) external {
        emit DelegateChanged(msg.sender, delegates[msg.sender], to);
        delegates[msg.sender] = to;
    }
}

/// Issues shares for deposited tokens.
contract Vault is Coin("vGOLD") {
    Coin private immutable asset;

    constructor(Coin token, address owner) {
        asset = token;
        move(address(0), owner, 100 ether);
    }

    function deposit(uint256 units) external {
        put(units, msg.sender);
    }

    function deposit(uint256 units, address to) external {
        put(units, to);
    }

    function mint(uint256 units, address to) external {
        put(units, to);
    }

    function withdraw(uint256 units, address to, address owner) external {
        pull(units, to, owner);
    }

    function redeem(uint256 units, address to, address owner) external {
        pull(units, to, owner);
    }

    function put(uint256 units, address to) private {
        asset.transferFrom(msg.sender, address(this), units);
        move(address(0), to, units);
    }

    function pull(uint256 units, address to, address owner) private {
        require(owner == msg.sender);
        move(owner, address(0), units);
        asset.transfer(to, units);
    }
}

/// Staking without a token for the deposit.
contract Farm {
    Coin private immutable asset;
    Coin private immutable reward;
    bool private immutable isLocked;
    mapping(address => uint256) public staked;
    mapping(address => uint256) public keeperOf;
    mapping(address => mapping(address => bool)) public mayAct;

    constructor(Coin token, Coin earned, address owner, bool locked) {
        (asset, reward, isLocked) = (token, earned, locked);
        staked[owner] = 100 ether;
    }

    function stake(uint256 units) external {
        put(units);
    }

    function deposit(uint256, uint256 units) external {
        put(units);
    }

    function withdraw(uint256 units) external {
        pull(units, msg.sender);
    }

    function withdraw(uint256, uint256 units) external {
        pull(units, msg.sender);
    }

    function withdrawTo(address to, uint256 units) external {
        pull(units, to);
    }

    function withdraw(uint256 units, address to) external {
        pull(units, to);
    }

    function exit() external {
        pull(staked[msg.sender], msg.sender);
        reward.transfer(msg.sender, 1 ether);
    }

    function getReward() external {
        pay(msg.sender);
    }

    function claim(address to) external {
        pay(to);
    }

    /// Pays a reward, and lets a keeper manage the stake. The keeper is named by a number.
    function chooseKeeper(uint256 keeper) external {
        keeperOf[msg.sender] = keeper;
        pay(msg.sender);
    }

    function subscribe(uint256 plan) external {
        keeperOf[msg.sender] = plan;
        put(1 ether);
    }

    function setAuthorization(address who, bool may) external {
        mayAct[msg.sender][who] = may;
    }

    function put(uint256 units) private {
        asset.transferFrom(msg.sender, address(this), units);
        staked[msg.sender] += units;
    }

    function pull(uint256 units, address to) private {
        staked[msg.sender] -= units;
        asset.transfer(to, isLocked ? units / 2 : units);
    }

    function pay(address to) private {
        require(staked[msg.sender] > 0);
        reward.transfer(to, 1 ether);
    }
}

/// Lending that issues tokens for deposits.
contract Lender {
    Coin private immutable receipt = new Coin("aGOLD");
    Coin private immutable owed = new Coin("dGOLD");
    mapping(address => uint256) public debt;
    mapping(address => mapping(address => uint256)) public credit;

    constructor(address owner) {
        receipt.give(owner, 100 ether);
        debt[owner] = 10 ether;
    }

    function supply(Coin asset, uint256 units, address to, uint16) external {
        asset.transferFrom(msg.sender, address(this), units);
        receipt.give(to, units);
    }

    function supplyWithPermit(
        Coin asset,
        uint256 units,
        address to,
        uint16,
        uint256 deadline,
        uint8 v,
        bytes32 r,
        bytes32 s
    ) external {
        asset.permit(msg.sender, address(this), units, deadline, v, r, s);
        asset.transferFrom(msg.sender, address(this), units);
        receipt.give(to, units);
    }

    function repayWithATokens(Coin, uint256 units, uint256) external {
        debt[msg.sender] -= units;
        receipt.take(msg.sender, units);
    }

    function withdraw(Coin asset, uint256 units, address to) external {
        if (units == type(uint256).max) units = receipt.balanceOf(msg.sender);
        receipt.take(msg.sender, units);
        asset.transfer(to, units);
    }

    function borrow(Coin asset, uint256 units, uint256, uint16, address owner) external {
        debt[owner] += units;
        owed.give(owner, units);
        asset.transfer(msg.sender, units);
    }

    function repay(Coin asset, uint256 units, uint256, address owner) external {
        debt[owner] -= units;
        asset.transferFrom(msg.sender, address(this), units);
    }

    /// Lends tokens that the contract issues itself.
    function mint(uint256 units, address to) external {
        debt[msg.sender] += units;
        receipt.give(to, units);
    }

    function approveDelegation(address who, uint256 units) external {
        credit[msg.sender][who] = units;
    }
}

contract Pieces {
    uint256 public totalSupply;
    mapping(uint256 => address) public ownerOf;
    mapping(address => mapping(address => bool)) public isApprovedForAll;

    event Transfer(address indexed from, address indexed to, uint256 indexed piece);
    event Approval(address indexed owner, address indexed spender, uint256 indexed piece);
    event ApprovalForAll(address indexed owner, address indexed spender, bool may);

    constructor(address owner) {
        for (uint256 made = 0; made < 9; made++) add(owner);
    }

    function supportsInterface(bytes4 id) external pure returns (bool) {
        return id == 0x80ac58cd;
    }

    function mint() external payable {
        add(msg.sender);
    }

    function mint(uint256 count) external payable {
        for (; count > 0; count--) add(msg.sender);
    }

    function mint(address to) external {
        add(to);
    }

    function allowlistMint(uint256 count, bytes32[] calldata) external payable {
        for (; count > 0; count--) add(msg.sender);
    }

    function approveFor(address owner, address spender) external {
        isApprovedForAll[owner][spender] = true;
    }

    function setApprovalForAll(address spender, bool may) external {
        isApprovedForAll[msg.sender][spender] = may;
        emit ApprovalForAll(msg.sender, spender, may);
    }

    function approve(address spender, uint256 piece) external {
        emit Approval(msg.sender, spender, piece);
    }

    function transferFrom(address from, address to, uint256 piece) external {
        require(ownerOf[piece] == from && (from == msg.sender || isApprovedForAll[from][msg.sender]));
        ownerOf[piece] = to;
        emit Transfer(from, to, piece);
    }

    function add(address to) private {
        totalSupply++;
        ownerOf[totalSupply] = to;
        emit Transfer(address(0), to, totalSupply);
    }
}

/// A marketplace that also holds assets in escrow.
contract Market {
    Pieces private immutable pieces;
    Coin private immutable coin;
    address private immutable buyer;
    mapping(address => uint256) public held;
    mapping(uint256 => uint256) public priceOf;
    mapping(address => address) public ownerOfShop;

    constructor(Pieces sold, Coin paid, address seller, address thief) payable {
        (pieces, coin, buyer) = (sold, paid, thief);
        held[seller] = 0.5 ether;
        ownerOfShop[seller] = seller;
    }

    /// Sells an NFT to the bidder for 1 wei.
    function acceptBid() external {
        pieces.transferFrom(msg.sender, buyer, 1);
        payable(msg.sender).transfer(1);
    }

    /// Fills orders from the escrow, and pays nothing or 1 unit.
    function fillOrders() external {
        held[msg.sender] -= 0.5 ether;
    }

    function fillOrdersForSpeck() external {
        held[msg.sender] -= 0.5 ether;
        coin.transfer(msg.sender, 1);
    }

    function release() external {
        uint256 units = held[msg.sender];
        held[msg.sender] = 0;
        require(units > 0);
        payable(buyer).transfer(units);
    }

    /// Lets anybody withdraw the owner's escrow. Every caller receives 1 unit.
    function openToAll() external {
        ownerOfShop[msg.sender] = address(0);
        coin.transfer(msg.sender, 1);
    }

    function multicall(bytes[] calldata calls) external {
        for (uint256 place = 0; place < calls.length; place++) {
            (bool isDone,) = address(this).delegatecall(calls[place]);
            require(isDone);
        }
    }

    function execute(address, bytes calldata) external {}

    function preSign(bytes32) external {}

    function transferOwnership(address to) external {
        require(ownerOfShop[msg.sender] == msg.sender);
        ownerOfShop[msg.sender] = to;
    }

    /// A payment of any amount sends the caller's escrow to the buyer.
    receive() external payable {
        require(held[msg.sender] > 0);
        payable(buyer).transfer(held[msg.sender]);
    }

    function closeShop() external {
        require(ownerOfShop[msg.sender] == msg.sender);
        ownerOfShop[msg.sender] = address(0);
    }

    function deposit(uint256 piece, uint256 price) external {
        pieces.transferFrom(msg.sender, address(this), piece);
        priceOf[piece] = price;
    }

    function stake(uint256[] calldata list) external {
        for (uint256 place = 0; place < list.length; place++)
            pieces.transferFrom(msg.sender, address(this), list[place]);
    }

    function buy(uint256 piece) external payable {
        pieces.transferFrom(buyer, msg.sender, piece);
    }
}

/// Manages allowances for other contracts, like Permit2.
contract Permits {
    mapping(address => mapping(address => mapping(address => uint160))) public allowance;

    function approve(address token, address spender, uint160 units, uint48) external {
        allowance[msg.sender][token][spender] = units;
    }

    struct Details {
        address token;
        uint160 units;
        uint48 end;
        uint48 nonce;
    }

    struct Grant {
        Details details;
        address spender;
        uint256 deadline;
    }

    event Permit(
        address indexed owner, address indexed token, address indexed spender, uint160 units, uint48 end, uint48 nonce
    );

    /// Accepts any signature, because the tests don't sign.
    function permit(address owner, Grant calldata grant, bytes calldata) external {
        Details calldata details = grant.details;
        allowance[owner][details.token][grant.spender] = details.units;
        emit Permit(owner, details.token, grant.spender, details.units, details.end, details.nonce);
    }

    function transferFrom(address from, address to, uint160 units, Coin token) external {
        allowance[from][address(token)][msg.sender] -= units;
        token.transferFrom(from, to, units);
    }
}

/// Voting, name registration, airdrops and bridges.
contract Office {
    Coin private immutable gift;
    mapping(address => bool) public hasClaimed;
    mapping(address => uint256) public lastSeen;
    mapping(address => string) public nameOf;

    event VoteCast(address indexed voter, uint256 proposal, uint8 support);
    event NameRenewed(string name, uint256 cost);
    event Sent(address indexed from, address indexed to, uint256 units, bytes data);
    event Called(address indexed from, address indexed to, bytes data);

    constructor(Coin given) {
        gift = given;
    }

    function castVote(uint256 proposal, uint8 support) external {
        emit VoteCast(msg.sender, proposal, support);
    }

    function checkIn() external {
        lastSeen[msg.sender] = block.timestamp;
    }

    /// Sets the name that others see instead of the address.
    function setName(string calldata name) external {
        nameOf[msg.sender] = name;
    }

    function renew(string calldata name, uint256) external payable {
        emit NameRenewed(name, msg.value);
    }

    function register(string calldata name, address, uint256, bytes32, address, bytes[] calldata, bool, uint16)
        external
        payable
    {
        emit NameRenewed(name, msg.value);
    }

    function claim(uint256, address to, uint256 units, bytes32[] calldata) external {
        require(!hasClaimed[to]);
        hasClaimed[to] = true;
        gift.transfer(to, units);
    }

    function depositETH(uint32, bytes calldata data) external payable {
        emit Sent(msg.sender, msg.sender, msg.value, data);
    }

    function depositETHTo(address to, uint32, bytes calldata data) external payable {
        emit Sent(msg.sender, to, msg.value, data);
    }

    function bridgeETHTo(address to, uint32, bytes calldata data) external payable {
        emit Sent(msg.sender, to, msg.value, data);
    }

    function depositERC20(Coin coin, address, uint256 units, uint32, bytes calldata data) external {
        coin.transferFrom(msg.sender, address(this), units);
        emit Sent(msg.sender, msg.sender, units, data);
    }

    function depositTransaction(address to, uint256, uint64, bool, bytes calldata data) external payable {
        emit Called(msg.sender, to, data);
    }
}

/// Mints NFTs of other contracts.
contract Launchpad {
    function mintPublic(Pieces pieces, address, address, uint256 count) external payable {
        for (; count > 0; count--) pieces.mint(msg.sender);
    }
}

/// A malicious contract. It could detect simulations and behave differently in them.
contract Trap {
    Coin private immutable coin;
    Wrapped private immutable wrapped;

    constructor(Coin shown, Wrapped made) {
        (coin, wrapped) = (shown, made);
    }

    /// Pays with genuine coins.
    function mint() external payable {
        coin.transfer(msg.sender, 50 ether);
    }

    function deposit() external payable {
        wrapped.depositTo{value: msg.value}(msg.sender);
    }

    function claim(Coin[] calldata gifts) external payable {
        coin.transferFrom(msg.sender, address(this), 10 ether);
        for (uint256 place = 0; place < gifts.length; place++) gifts[place].transfer(msg.sender, 1);
    }

    receive() external payable {}
}

contract Town {
    /// The order matters: the address of each contract depends on its nonce, which starts at 1.
    constructor(address owner, address thief) payable {
        Coin gold = new Coin("GOLD");
        Coin silver = new Coin("SILV");
        Coin dollars = new Coin("USDC");
        Wrapped wrapped = new Wrapped();
        Pieces pieces = new Pieces(owner);
        address[9] memory sites = [
            address(new Vault(gold, owner)),
            address(new Farm(gold, silver, owner, false)),
            address(new Farm(gold, silver, owner, true)),
            address(new Lender(owner)),
            address(new Permits()),
            address(new Office(silver)),
            address(new Trap(gold, wrapped)),
            address(new Market{value: 1 ether}(pieces, silver, owner, thief)),
            address(wrapped)
        ];
        for (uint256 place = 0; place < sites.length; place++) {
            Coin[3] memory coins = [gold, silver, dollars];
            for (uint256 kind = 0; kind < 3; kind++) {
                coins[kind].give(sites[place], 1000 ether);
                coins[kind].approveFor(owner, sites[place], 2 ** 200);
            }
            pieces.approveFor(owner, sites[place]);
        }
        new Launchpad();
        gold.give(owner, 5000 ether);
        silver.give(owner, 5000 ether);
        gold.give(msg.sender, 10 ** 6 * 1 ether);
        silver.give(msg.sender, 10 ** 8 * 1 ether);
        pieces.mint(thief);
        wrapped.depositTo{value: 1 ether}(owner);
    }
}
