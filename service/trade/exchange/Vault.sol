// SPDX-License-Identifier: MIT
pragma solidity ^0.8.20;

interface Token {
    function transfer(address to, uint256 value) external returns (bool);
    function transferFrom(address from, address to, uint256 value) external returns (bool);
}

/// Holds the margin of the exchange's users on the local Arbitrum. The exchange can only pay out what a user has
/// signed, and each request once. vaultContract.ts contains the compiled contract.
contract Vault {
    Token immutable usdc;
    address immutable keeper = msg.sender;
    mapping(address => mapping(uint256 => bool)) public paid; // by user and nonce

    constructor(Token token) {
        usdc = token;
    }

    function deposit(uint256 amount) external {
        require(usdc.transferFrom(msg.sender, address(this), amount));
    }

    function withdraw(
        address user,
        uint256 amount,
        uint256 nonce,
        uint256 deadline,
        uint8 v,
        bytes32 r,
        bytes32 s
    ) external {
        bytes32 domain = keccak256(
            abi.encode(
                keccak256("EIP712Domain(string name,string version,uint256 chainId,address verifyingContract)"),
                keccak256("OstrivaneVault"),
                keccak256("1"),
                block.chainid,
                address(this)
            )
        );
        bytes32 request = keccak256(
            abi.encode(
                keccak256("Withdraw(address user,uint256 amount,uint256 nonce,uint256 deadline)"),
                user,
                amount,
                nonce,
                deadline
            )
        );
        address signer = ecrecover(keccak256(abi.encodePacked("\x19\x01", domain, request)), v, r, s);
        require(signer == user && user != address(0), "not signed by the user");
        require(msg.sender == keeper, "not the exchange");
        require(block.timestamp <= deadline, "request expired");
        require(!paid[user][nonce], "paid already");
        paid[user][nonce] = true;
        require(usdc.transfer(user, amount));
    }
}
