// SPDX-License-Identifier: MIT
pragma solidity ^0.8.20;

interface Token {
    function transfer(address to, uint256 value) external returns (bool);
}

/// Holds the money of the red packets on a local EVM chain. It pays out vouchers that the service has signed,
/// each one once. redPacketsContract.ts contains the compiled contract.
contract RedPackets {
    address immutable keeper = msg.sender;
    mapping(uint256 => bool) public paid; // by voucher

    receive() external payable {}

    /// `token` is the zero address for the native coin.
    function claim(
        uint256 voucher,
        address token,
        address to,
        uint256 amount,
        uint256 deadline,
        uint8 v,
        bytes32 r,
        bytes32 s
    ) external {
        bytes32 terms = keccak256(
            abi.encode(block.chainid, address(this), voucher, token, to, amount, deadline)
        );
        bytes32 message = keccak256(abi.encodePacked("\x19Ethereum Signed Message:\n32", terms));
        require(ecrecover(message, v, r, s) == keeper, "not signed by the service");
        require(block.timestamp <= deadline, "voucher expired");
        require(!paid[voucher], "paid already");
        paid[voucher] = true;
        if (token == address(0)) {
            (bool isSent, ) = to.call{value: amount}("");
            require(isSent, "not taken");
        } else {
            require(Token(token).transfer(to, amount));
        }
    }
}
