// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

interface IERC20 {
    function transferFrom(address from, address to, uint256 amount) external returns (bool);
}

/// Takes deposits of a privacy pool. Who has how much of them is known to its operator alone, who also pays out.
contract PrivacyPool {
    struct ReceivingKey {
        bytes32 pkX;
        bytes32 pkY;
        bytes32 keyData;
        bytes32 pnk;
        bytes32 ekX;
        bytes32 ekY;
    }

    uint16 public constant depositFeeBps = 50;
    uint16 public constant withdrawalFeeBps = 25;
    address private immutable operator;
    bool public paused;
    mapping(address token => uint256) public minDeposit;
    mapping(address token => uint256) public maxDeposit;
    mapping(address account => ReceivingKey) private keys;

    event Deposited(address indexed account, address indexed token, uint256 credited);

    constructor(address operator_) {
        operator = operator_;
    }

    receive() external payable {}

    function hasReceivingKey(address account) public view returns (bool) {
        return keys[account].pkX != 0;
    }

    function registerReceivingKeyAndDeposit(uint256 amount, address token, ReceivingKey calldata rk)
        external
        payable
        returns (uint256)
    {
        require(rk.pkX != 0 && !hasReceivingKey(msg.sender), "bad key");
        keys[msg.sender] = rk;
        return deposit(amount, token);
    }

    /// What comes beyond a native deposit, or with one of a token, stays for later gas.
    function deposit(uint256 amount, address token) public payable returns (uint256 credited) {
        require(!paused, "paused");
        require(hasReceivingKey(msg.sender), "no key");
        require(amount >= minDeposit[token] && amount > 0, "too small");
        if (token == address(0)) require(msg.value > amount, "no escrow");
        else {
            require(msg.value > 0, "no escrow");
            require(IERC20(token).transferFrom(msg.sender, address(this), amount), "not paid");
        }
        credited = amount - amount * depositFeeBps / 10_000;
        emit Deposited(msg.sender, token, credited);
    }

    function setPaused(bool on) external {
        require(msg.sender == operator, "not the operator");
        paused = on;
    }

    /// Pays out, and trades on markets.
    function run(address target, uint256 value, bytes calldata data) external {
        require(msg.sender == operator, "not the operator");
        (bool ok,) = target.call{value: value}(data);
        require(ok, "failed");
    }
}
