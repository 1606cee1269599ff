import { ChainIcon } from '#app/ui/ChainIcon.tsx'
import { Money } from '#app/ui/Money.tsx'
import { MoneroIcon } from '#app/ui/MoneroIcon.tsx'
import { PagedRows } from '#app/ui/PagedRows.tsx'
import { Row } from '#app/ui/Row.tsx'
import { Rows } from '#app/ui/Rows.tsx'
import { Section } from '#app/ui/Section.tsx'
import { TokenIcon } from '#app/ui/TokenIcon.tsx'
import { ZcashIcon } from '#app/ui/ZcashIcon.tsx'

const coins = ['MON', 'ETH', 'SOL', 'BTC', 'USDC', 'ZEC', 'XMR', 'NEAR', 'QTC', 'STRK', 'ALGO']
const chains = [
  'monad',
  'ethereum',
  'solana',
  'base',
  'robinhood',
  'arbitrum',
  'bnb',
  'blast',
  'sei',
  'nowhere',
]

export function Coins() {
  return (
    <main className="gallery">
      <Section title="Drawn coins">
        <p className="z-chips gallery__wrap">
          {coins.map((symbol) => (
            <TokenIcon key={symbol} symbol={symbol} />
          ))}
          <ZcashIcon mono size={32} />
          <MoneroIcon mono size={32} />
        </p>
      </Section>
      <Section title="Networks">
        <p className="z-chips gallery__wrap">
          {chains.map((id) => (
            <ChainIcon key={id} chainId={id} size={40} />
          ))}
        </p>
      </Section>
      <Section title="Tokens">
        <Rows>
          <Row
            mark={
              <TokenIcon
                symbol="BONK"
                chainId="solana"
                address="DezXAZ8z7PnrnRJjz3wXBoRgixCa6xjnB7YaB1pPB263"
              />
            }
            name="Bonk"
            note="<0.0001 BONK"
            value="<$0.01"
          />
          <Row
            mark={
              <TokenIcon
                symbol="wlsrETH.e"
                chainId="arbitrum"
                address="0x82aF49447D8a07e3bd95BD0d56f35241523fBab1"
              />
            }
            name="Wrapped Liquid Staked Restaked Ether"
            note="wlsrETH.e · Arbitrum + 4 more"
            value="$18.20"
            under={<Money tone="good">▲ 0.1%</Money>}
          />
          <Row mark={<TokenIcon symbol="?" />} name="Unknown" note="no pictures at all" value="—" />
        </Rows>
      </Section>
      <Section title="Many">
        <PagedRows items={Array.from({ length: 60 }, (_, at) => `Coin ${at + 1}`)}>
          {(name) => <Row key={name} mark={<TokenIcon symbol={name} />} name={name} value="$1.00" />}
        </PagedRows>
      </Section>
    </main>
  )
}
