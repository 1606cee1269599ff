import { defineDictionary } from '#app/i18n/defineDictionary.ts'

export const { t: revealT, useT: useRevealT } = defineDictionary({
  en: {
    'secret.aria': '{label}, hidden from screen readers and other apps',
    'secret.copy': 'Copy',
    'secret.copied': 'Copied',
    'secret.hide': 'Hide',

    'reveal.intro': 'These words open {wallet} on any device. Check first that nobody can see your screen.',
    'reveal.imported': '{account} came from a private key, so no phrase opens it.',
    'reveal.button': 'Show the words',
    'reveal.of': 'The phrase of {wallet}',
    'reveal.never': 'Whoever has these words has your money. ZELVAR never asks for them.',

    'keys.intro':
      'The keys of <acct>{account}</acct>, one for each kind of network. Whoever has a key has the money behind it.',
    'keys.reveal': 'Show private keys',
    'keys.show': 'Show',
    'keys.evm': 'EVM networks',
    'keys.solana': 'Solana',
    'keys.near': 'NEAR',
    'keys.nearQuantum': 'NEAR, post-quantum',
    'keys.nearQuantumExpanded': 'NEAR, post-quantum, long form',
    'keys.nearQuantumNote': 'Both forms are the same key. Few wallets can read it yet.',
    'keys.algorandClassic': 'Algorand, 25 words',
    'keys.algorandClassicAddress': 'Algorand address',
    'keys.algorandPeraNote':
      'These 25 words are for the older kind of Algorand address, not for the one from Pera.',

    'monero.keysLabel': 'Monero keys',
    'monero.keysNote': 'Another Monero wallet opens this account with them.',
    'monero.reveal': 'Show Monero keys',
    'monero.show': 'Show',
    'monero.address': 'Address',
    'monero.spendKey': 'Private spend key',
    'monero.viewKey': 'Private view key',
    'monero.keysWarn': 'Whoever has the spend key has the money. The view key shows every payment you got.',

    'wipe.warn':
      'The wallet leaves this device. Your money stays where it is, but only the recovery phrase or a backup file opens it again.',
    'wipe.label': 'Type WIPE to go on',
    'wipe.placeholder': 'WIPE',
    'wipe.button': 'Remove from this device',
    'wipe.removing': 'Removing…',
  },
  zh: {
    'secret.aria': '{label}，对读屏软件和其他应用隐藏',
    'secret.copy': '复制',
    'secret.copied': '已复制',
    'secret.hide': '隐藏',

    'reveal.intro': '有了这些单词，在任何设备上都能打开“{wallet}”。先看看周围有没有人能看到屏幕。',
    'reveal.imported': '“{account}”是用私钥导入的，没有对应的助记词。',
    'reveal.button': '显示单词',
    'reveal.of': '“{wallet}”的助记词',
    'reveal.never': '谁拿到这些单词，谁就拿到你的钱。ZELVAR 绝不会向你索要。',

    'keys.intro': '每类网络一个私钥，属于<acct>{account}</acct>。谁拿到私钥，谁就拿到对应的资金。',
    'keys.reveal': '显示私钥',
    'keys.show': '显示',
    'keys.evm': 'EVM 网络',
    'keys.solana': 'Solana',
    'keys.near': 'NEAR',
    'keys.nearQuantum': 'NEAR 后量子密钥',
    'keys.nearQuantumExpanded': 'NEAR 后量子密钥（长格式）',
    'keys.nearQuantumNote': '两种格式是同一个密钥，目前支持的钱包还很少。',
    'keys.algorandClassic': 'Algorand 的 25 个单词',
    'keys.algorandClassicAddress': 'Algorand 地址',
    'keys.algorandPeraNote': '这 25 个单词对应旧式 Algorand 地址，不是 Pera 的那个。',

    'monero.keysLabel': 'Monero 密钥',
    'monero.keysNote': '在其他 Monero 钱包里，可以用它们打开这个账户。',
    'monero.reveal': '显示 Monero 密钥',
    'monero.show': '显示',
    'monero.address': '地址',
    'monero.spendKey': '私密花费密钥',
    'monero.viewKey': '私密查看密钥',
    'monero.keysWarn': '谁拿到花费密钥，谁就拿到资金。查看密钥能看到你收到的每一笔款项。',

    'wipe.warn': '钱包会从本设备移除。资金还在原处，但只有助记词或备份文件才能再次打开它。',
    'wipe.label': '输入 WIPE 继续',
    'wipe.placeholder': 'WIPE',
    'wipe.button': '从本设备移除',
    'wipe.removing': '正在移除…',
  },
  ja: {
    'secret.aria': '{label}。読み上げ機能やほかのアプリからは見えません',
    'secret.copy': 'コピー',
    'secret.copied': 'コピーしました',
    'secret.hide': '隠す',

    'reveal.intro':
      'この単語があれば、どの端末でも「{wallet}」を開けます。先に、画面を見ている人がいないか確かめてください。',
    'reveal.imported': '「{account}」は秘密鍵からインポートしたもので、フレーズがありません。',
    'reveal.button': '単語を表示',
    'reveal.of': '「{wallet}」のフレーズ',
    'reveal.never': 'この単語を持つ人は、資産をすべて動かせます。ZELVARが尋ねることはありません。',

    'keys.intro':
      '<acct>{account}</acct>の秘密鍵です。ネットワークの種類ごとに1つあります。鍵を持つ人は、その資産を動かせます。',
    'keys.reveal': '秘密鍵を表示',
    'keys.show': '表示',
    'keys.evm': 'EVMネットワーク',
    'keys.solana': 'Solana',
    'keys.near': 'NEAR',
    'keys.nearQuantum': 'NEAR（耐量子）',
    'keys.nearQuantumExpanded': 'NEAR（耐量子、長い形式）',
    'keys.nearQuantumNote': 'どちらも同じ鍵です。読み込めるウォレットはまだわずかです。',
    'keys.algorandClassic': 'Algorandの25個の単語',
    'keys.algorandClassicAddress': 'Algorandのアドレス',
    'keys.algorandPeraNote':
      'この25個の単語は、以前の形式のAlgorandアドレスのものです。Peraのものではありません。',

    'monero.keysLabel': 'Moneroの鍵',
    'monero.keysNote': 'ほかのMoneroウォレットで、このアカウントを開けます。',
    'monero.reveal': 'Moneroの鍵を表示',
    'monero.show': '表示',
    'monero.address': 'アドレス',
    'monero.spendKey': '支払い用の秘密鍵',
    'monero.viewKey': '閲覧用の秘密鍵',
    'monero.keysWarn':
      '支払い用の鍵を持つ人は、資産を動かせます。閲覧用の鍵では、届いた送金がすべて見えます。',

    'wipe.warn':
      'ウォレットをこの端末から削除します。資産はそのままですが、もう一度開くにはリカバリーフレーズかバックアップファイルが必要です。',
    'wipe.label': '続けるにはWIPEと入力',
    'wipe.placeholder': 'WIPE',
    'wipe.button': 'この端末から削除',
    'wipe.removing': '削除中…',
  },
  ko: {
    'secret.aria': '{label}. 화면 낭독기와 다른 앱에서는 볼 수 없어요',
    'secret.copy': '복사',
    'secret.copied': '복사했어요',
    'secret.hide': '숨기기',

    'reveal.intro':
      '이 단어만 있으면 어느 기기에서든 “{wallet}” 지갑을 열 수 있어요. 먼저 화면을 보는 사람이 없는지 확인해 주세요.',
    'reveal.imported': '“{account}” 계정은 개인 키로 가져와서 복구 문구가 없어요.',
    'reveal.button': '단어 보기',
    'reveal.of': '“{wallet}” 복구 문구',
    'reveal.never': '이 단어를 가진 사람이 내 돈의 주인이 돼요. ZELVAR는 절대 물어보지 않아요.',

    'keys.intro':
      '<acct>{account}</acct> 계정의 개인 키예요. 네트워크 종류마다 하나씩 있어요. 키를 가진 사람이 그 돈의 주인이 돼요.',
    'keys.reveal': '개인 키 보기',
    'keys.show': '보기',
    'keys.evm': 'EVM 네트워크',
    'keys.solana': 'Solana',
    'keys.near': 'NEAR',
    'keys.nearQuantum': 'NEAR 양자 내성 키',
    'keys.nearQuantumExpanded': 'NEAR 양자 내성 키(긴 형식)',
    'keys.nearQuantumNote': '두 형식은 같은 키예요. 아직 읽을 수 있는 지갑이 많지 않아요.',
    'keys.algorandClassic': 'Algorand 단어 25개',
    'keys.algorandClassicAddress': 'Algorand 주소',
    'keys.algorandPeraNote': '이 단어 25개는 예전 방식의 Algorand 주소용이에요. Pera 주소용이 아니에요.',

    'monero.keysLabel': 'Monero 키',
    'monero.keysNote': '다른 Monero 지갑에서 이 계정을 열 수 있어요.',
    'monero.reveal': 'Monero 키 보기',
    'monero.show': '보기',
    'monero.address': '주소',
    'monero.spendKey': '비공개 지출 키',
    'monero.viewKey': '비공개 보기 키',
    'monero.keysWarn': '지출 키를 가진 사람이 돈의 주인이 돼요. 보기 키로는 받은 돈을 모두 볼 수 있어요.',

    'wipe.warn':
      '지갑이 이 기기에서 삭제돼요. 돈은 그대로 있지만, 다시 열려면 복구 문구나 백업 파일이 있어야 해요.',
    'wipe.label': '계속하려면 WIPE를 입력해 주세요',
    'wipe.placeholder': 'WIPE',
    'wipe.button': '이 기기에서 삭제',
    'wipe.removing': '삭제 중…',
  },
})
