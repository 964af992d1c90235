// SPDX-License-Identifier: MIT
pragma solidity ^0.8.20;

interface Token {
    function transfer(address to, uint256 value) external returns (bool);
    function transferFrom(address from, address to, uint256 value) external returns (bool);
}

/// The exchange of the local EVM chains. It swaps in one transaction. The service signs each order, and each order
/// can be filled once. exchangeContract.ts contains the compiled contract.
contract Exchange {
    struct Order {
        bytes32 id;
        address seller;
        address sold; // zero: the chain's own coin
        uint256 soldUnits;
        address bought; // zero: the chain's own coin
        uint256 boughtUnits;
        address recipient;
        uint256 deadline;
    }

    address immutable keeper = msg.sender;
    mapping(bytes32 => bool) public filled;

    receive() external payable {}

    function fill(Order calldata order, uint8 v, bytes32 r, bytes32 s) external payable {
        bytes32 digest = keccak256(abi.encode(block.chainid, address(this), order));
        require(ecrecover(digest, v, r, s) == keeper && msg.sender == order.seller, "unknown order");
        require(block.timestamp <= order.deadline, "quote expired");
        require(!filled[order.id], "order filled already");
        filled[order.id] = true;

        take(order.sold, order.soldUnits);
        give(order.bought, order.boughtUnits, order.recipient);
    }

    /// The coins that a bridge delivers. `chain` is 0 for chains without a number, and addresses have the form of
    /// the destination chain.
    struct Arrival {
        bytes32 id;
        uint256 chain;
        bytes32 recipient;
        bytes32 bought; // zero: the chain's own coin
        uint256 boughtUnits;
    }

    /// Takes the payment for coins on another chain. It is stored at an address that is derived from the whole
    /// arrival, and that nobody has a key for.
    function bridge(address sold, uint256 soldUnits, Arrival calldata arrival) external payable {
        require(!filled[arrival.id], "order filled already");
        filled[arrival.id] = true;
        take(sold, soldUnits);
        give(sold, soldUnits, address(uint160(uint256(keccak256(abi.encode(arrival))))));
    }

    function take(address coin, uint256 units) private {
        require(msg.value == (coin == address(0) ? units : 0), "wrong amount");
        if (coin != address(0)) require(Token(coin).transferFrom(msg.sender, address(this), units));
    }

    function give(address coin, uint256 units, address to) private {
        if (coin == address(0)) {
            (bool paid, ) = to.call{value: units}("");
            require(paid, "recipient takes no coins");
        } else {
            require(Token(coin).transfer(to, units));
        }
    }
}
