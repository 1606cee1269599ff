// SPDX-License-Identifier: MIT
pragma solidity ^0.8.24;

struct KeyValue {
    bytes32 key;
    bytes value;
}

struct RuleParams {
    address rule;
    bytes32 salt;
    KeyValue[] params;
}

struct RuleSetting {
    bool configure;
    KeyValue[] params;
}

struct RuleSelector {
    bytes4 selector;
    bool isRequired;
    bool enabled;
}

struct RuleChange {
    address rule;
    bytes32 salt;
    RuleSetting setting;
    RuleSelector[] selectors;
}

struct Post {
    address author;
    string contentURI;
    uint256 repostedId;
    uint256 quotedId;
    uint256 repliedId;
    RuleChange[] ruleChanges;
    KeyValue[] extraData;
}
