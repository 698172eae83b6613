import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'

/** Goes with a sign-in, so that the server knows which app sent it. */
export function credentialSignature(username: string, password: string, appId: string) {
  return bytesToHex(md5(utf8ToBytes(username + password + appId)))
}
