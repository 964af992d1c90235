// SPDX-License-Identifier: MIT
pragma solidity ^0.8.20;

/// The NFTs that new wallets of the local service receive. contracts.ts contains the compiled contracts.

interface Receiver {
    function onERC721Received(address, address, uint256, bytes calldata) external returns (bytes4);
    function onERC1155Received(address, address, uint256, uint256, bytes calldata) external returns (bytes4);
}

abstract contract Collection {
    address private immutable maker = msg.sender;
    mapping(address => mapping(address => bool)) public isApprovedForAll;

    event ApprovalForAll(address indexed owner, address indexed operator, bool approved);

    modifier onlyMaker() {
        require(msg.sender == maker, "only the maker");
        _;
    }

    function setApprovalForAll(address operator, bool approved) external {
        isApprovedForAll[msg.sender][operator] = approved;
        emit ApprovalForAll(msg.sender, operator, approved);
    }
}

/// Unique NFTs (ERC-721).
contract Postcards is Collection {
    string public constant name = "Postcards";
    string public constant symbol = "CARD";
    uint256 public totalSupply;
    mapping(address => uint256) public balanceOf;
    mapping(uint256 => address) private owners;
    mapping(uint256 => address) public getApproved;

    event Transfer(address indexed from, address indexed to, uint256 indexed tokenId);
    event Approval(address indexed owner, address indexed approved, uint256 indexed tokenId);

    function supportsInterface(bytes4 id) external pure returns (bool) {
        return id == 0x01ffc9a7 || id == 0x80ac58cd;
    }

    function ownerOf(uint256 tokenId) public view returns (address owner) {
        owner = owners[tokenId];
        require(owner != address(0), "no such token");
    }

    function tokensOf(address owner) external view returns (uint256[] memory found) {
        found = new uint256[](balanceOf[owner]);
        uint256 next = 0;
        for (uint256 id = 1; next < found.length; id++) {
            if (owners[id] == owner) found[next++] = id;
        }
    }

    function mint(address to) external onlyMaker {
        totalSupply += 1;
        balanceOf[to] += 1;
        owners[totalSupply] = to;
        emit Transfer(address(0), to, totalSupply);
    }

    function approve(address to, uint256 tokenId) external {
        address owner = ownerOf(tokenId);
        require(msg.sender == owner || isApprovedForAll[owner][msg.sender], "not yours");
        getApproved[tokenId] = to;
        emit Approval(owner, to, tokenId);
    }

    function transferFrom(address from, address to, uint256 tokenId) public {
        require(ownerOf(tokenId) == from && to != address(0), "wrong owner or recipient");
        require(
            msg.sender == from || isApprovedForAll[from][msg.sender] || getApproved[tokenId] == msg.sender,
            "not yours"
        );
        delete getApproved[tokenId];
        balanceOf[from] -= 1;
        balanceOf[to] += 1;
        owners[tokenId] = to;
        emit Transfer(from, to, tokenId);
    }

    function safeTransferFrom(address from, address to, uint256 tokenId) external {
        safeTransferFrom(from, to, tokenId, "");
    }

    function safeTransferFrom(address from, address to, uint256 tokenId, bytes memory data) public {
        transferFrom(from, to, tokenId);
        require(
            to.code.length == 0 ||
                Receiver(to).onERC721Received(msg.sender, from, tokenId, data) == Receiver.onERC721Received.selector,
            "recipient takes no tokens"
        );
    }
}

/// NFTs with several copies (ERC-1155, without batch transfers).
contract Stickers is Collection {
    string public constant name = "Stickers";
    mapping(uint256 => mapping(address => uint256)) private balances;

    event TransferSingle(address indexed operator, address indexed from, address indexed to, uint256 id, uint256 value);

    function balanceOf(address owner, uint256 id) external view returns (uint256) {
        return balances[id][owner];
    }

    function mint(address to, uint256 id, uint256 value) external onlyMaker {
        balances[id][to] += value;
        emit TransferSingle(msg.sender, address(0), to, id, value);
    }

    function safeTransferFrom(address from, address to, uint256 id, uint256 value, bytes calldata data) external {
        require(to != address(0), "wrong recipient");
        require(msg.sender == from || isApprovedForAll[from][msg.sender], "not yours");
        balances[id][from] -= value;
        balances[id][to] += value;
        emit TransferSingle(msg.sender, from, to, id, value);
        require(
            to.code.length == 0 ||
                Receiver(to).onERC1155Received(msg.sender, from, id, value, data) == Receiver.onERC1155Received.selector,
            "recipient takes no tokens"
        );
    }
}
