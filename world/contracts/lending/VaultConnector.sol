// SPDX-License-Identifier: MIT
pragma solidity ^0.8.28;

interface Controller {
    function checkAccountStatus(address account) external view;
}

/// Euler's Ethereum Vault Connector: sub-accounts, operators, and batches whose health checks wait until their end.
contract VaultConnector {
    struct BatchItem {
        address targetContract;
        address onBehalfOfAccount;
        uint256 value;
        bytes data;
    }

    error EVC_NotAuthorized();
    error EVC_InvalidAddress();
    error EVC_ControllerViolation();

    /// Whom the running call is made for.
    address public onBehalfOf;
    mapping(address => mapping(address => bool)) public isAccountOperatorAuthorized;
    mapping(address => address[]) private collaterals;
    mapping(address => address[]) private controllers;
    uint256 private depth;
    address[] private toCheck;

    modifier actsFor(address account) {
        if (!owns(account) && !isAccountOperatorAuthorized[account][msg.sender]) revert EVC_NotAuthorized();
        _;
    }

    modifier checksLast() {
        depth++;
        _;
        if (--depth > 0) return;
        for (uint256 i; i < toCheck.length; i++) check(toCheck[i]);
        delete toCheck;
    }

    function getCollaterals(address account) external view returns (address[] memory) {
        return collaterals[account];
    }

    function getControllers(address account) external view returns (address[] memory) {
        return controllers[account];
    }

    function isControllerEnabled(address account, address vault) external view returns (bool) {
        return find(controllers[account], vault) < controllers[account].length;
    }

    function setAccountOperator(address account, address operator, bool authorized) external payable {
        if (!owns(account) && (msg.sender != operator || authorized)) revert EVC_NotAuthorized();
        isAccountOperatorAuthorized[account][operator] = authorized;
    }

    function enableCollateral(address account, address vault) external payable actsFor(account) {
        add(collaterals[account], vault);
    }

    function disableCollateral(address account, address vault) external payable actsFor(account) {
        remove(collaterals[account], vault);
        requireAccountStatusCheck(account);
    }

    function enableController(address account, address vault) external payable actsFor(account) {
        add(controllers[account], vault);
        requireAccountStatusCheck(account);
    }

    /// Only a controller releases an account.
    function disableController(address account) external payable {
        remove(controllers[account], msg.sender);
    }

    function requireAccountStatusCheck(address account) public payable {
        if (depth == 0) check(account);
        else add(toCheck, account);
    }

    function call(address target, address account, uint256 value, bytes calldata data) external payable checksLast returns (bytes memory) {
        return run(target, account, value, data);
    }

    function batch(BatchItem[] calldata items) external payable checksLast {
        for (uint256 i; i < items.length; i++) run(items[i].targetContract, items[i].onBehalfOfAccount, items[i].value, items[i].data);
    }

    function run(address target, address account, uint256 value, bytes calldata data) private returns (bytes memory answer) {
        bool ok;
        if (target != address(this)) (ok, answer) = runFor(account, target, value, data);
        else if (account == address(0)) (ok, answer) = target.delegatecall(data);
        else revert EVC_InvalidAddress();
        if (ok) return answer;
        assembly {
            revert(add(answer, 32), mload(answer))
        }
    }

    function runFor(address account, address target, uint256 value, bytes calldata data) private actsFor(account) returns (bool ok, bytes memory answer) {
        address outer = onBehalfOf;
        onBehalfOf = account;
        (ok, answer) = target.call{value: value}(data);
        onBehalfOf = outer;
    }

    function check(address account) private view {
        if (controllers[account].length > 1) revert EVC_ControllerViolation();
        if (controllers[account].length == 1) Controller(controllers[account][0]).checkAccountStatus(account);
    }

    /// An address owns the 256 accounts that differ from it in the last byte.
    function owns(address account) private view returns (bool) {
        return uint160(account) >> 8 == uint160(msg.sender) >> 8;
    }

    function find(address[] storage list, address item) private view returns (uint256 at) {
        while (at < list.length && list[at] != item) at++;
    }

    function add(address[] storage list, address item) private {
        if (find(list, item) == list.length) list.push(item);
    }

    function remove(address[] storage list, address item) private {
        uint256 at = find(list, item);
        if (at == list.length) return;
        list[at] = list[list.length - 1];
        list.pop();
    }
}
