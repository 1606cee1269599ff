import type { BuddyId } from '#app/settings/core/skins.ts'

/** What each companion says when it is petted, in this order. They speak their own language everywhere. */
export const BUDDY_QUIPS: Readonly<Record<BuddyId, readonly [string, string, string, string]>> = {
  chog: ['gmonad!', 'again! again!', 'i believe in you', 'spiky and thriving'],
  shramp: ['shramp.', 'blub', 'i am drawn correctly', 'still underwater'],
  molandak: ['hm.', 'i saw that entry', 'leave me on my log', '...fine. gm.'],
  moyaki: ['fresh off the grill', 'nya.', 'half cat. full pastry.', "don't eat me"],
  emonad: ["it's fine.", 'day 1 was rough', 'no one gets it', '...thanks'],
  octomon: ['8 arms, 8 bags', 'blorp', 'who needs a hand?', 'hold on tight'],
  gochi: ['mhm.', 'it grows back', "i knew you'd tap", 'smug and hydrated'],
  james: ['busy!', 'back to work', 'moo. i mean, gm', 'horns up'],
  moe: ['bleh :P', 'one more lap', 'stretch first', 'headband stays on'],
  anago: ['arf!', 'nice hat, right?', "it's late. gm anyway", 'boop'],
  doge: ['wow', 'much tap', 'very wallet', 'so moon'],
  bonk: ['bonk!', 'who wants one', 'good boy hours', 'swing first'],
  wif: ['hat.', 'still wif hat', '...', "it's warm in here"],
  popcat: ['pop', 'pop pop', 'POP', 'o'],
  cointroll: ['hmph.', "i've seen better entries", 'problem?', '...fine. gm.'],
}
