// A topic is the ref that a record is filed under. Anyone can write under any topic: it says nothing about the author.

import { sha256 } from '@noble/hashes/sha2.js'

import { type Hex, bytesTo0x } from '#lib/encoding/hex.ts'
import { utf8ToBytes } from '#lib/encoding/utf8.ts'

import { ADDRESS_FORM, BRETHEL_ID_FORM, requireLowerForm } from './lowerForm.ts'

function socialTopic(name: string, text: string): Hex {
  return bytesTo0x(sha256(utf8ToBytes(`zelvar.${name}.v1\n${text}`)))
}

const asAddress = (address: string) => requireLowerForm(address, ADDRESS_FORM, 'an address')
const asBrethelId = (id: string) => requireLowerForm(id, BRETHEL_ID_FORM, 'a brethel id')

export const BRETHEL_REGISTRY_TOPIC = socialTopic('brethels', 'registry')
export const CALLS_TOPIC = socialTopic('calls', 'open')

export const profileTopic = (address: string): Hex => socialTopic('profile', asAddress(address))
export const brethelMembersTopic = (id: string): Hex => socialTopic('brethel.members', asBrethelId(id))
export const brethelInviteTopic = (id: string, address: string): Hex =>
  socialTopic('brethel.invite', `${asBrethelId(id)}\n${asAddress(address)}`)
export const brethelFeedTopic = (id: string): Hex => socialTopic('brethel.feed', asBrethelId(id))
export const brethelPnlTopic = (id: string): Hex => socialTopic('brethel.pnl', asBrethelId(id))
export const newsTopic = (itemId: string): Hex => socialTopic('news', itemId)
export const lensTopic = (postId: string): Hex => socialTopic('lens', postId)
