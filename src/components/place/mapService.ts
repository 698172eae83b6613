import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { settings } from '#base/settings.ts'

const CALLBACK = 'qv'
const PATIENCE = 20_000

/** A point with its address, as the map service gives it. */
export interface Place {
  address?: string
  formatted_addresses?: { recommend?: string }
  ad_info?: {
    /** The district's code. */
    adcode?: string
    province?: string
    city?: string
    district?: string
    location?: { lat: number; lng: number }
  }
}

interface Answer {
  result?: Place
  /** Why there is none. */
  message?: string
}

let loading: Promise<any> | undefined

/** The map service's own program; fetched once, and again after a failure. */
export function loadMaps(key: string) {
  loading ??= addScript(key).catch((error) => {
    loading = undefined
    throw error
  })
  return loading
}

function addScript(key: string) {
  return new Promise<any>((resolve, reject) => {
    if (!key || !settings.mapScript) throw new Error('no map service has been set up')
    Object.assign(window, { init: () => resolve((window as any).qq.maps) })
    const script = document.createElement('script')
    script.src = `${settings.mapScript}?${new URLSearchParams({ v: '2.exp', libraries: 'place', callback: 'init', key })}`
    script.onerror = reject
    setTimeout(reject, PATIENCE, new Error('the map service does not answer'))
    document.head.append(script)
  })
}

/** Asks for the address of a point. */
export async function reverseGeocode(key: string, latitude: string, longitude: string): Promise<Answer> {
  const response = await fetch(settings.mapService + signedRequest(key, `${latitude},${longitude}`, settings.mapSigningKey ?? ''))
  return readReply(await response.text())
}

/** The service works out the same signature from the request as it stands: order and spelling matter. */
export function signedRequest(key: string, location: string, signingKey: string) {
  const request = `/ws/geocoder/v1?callback=${CALLBACK}&get_poi=0&key=${key}&location=${location}&output=jsonp&poi_options=address_format=short`
  return `${request}&sig=${bytesToHex(md5(utf8ToBytes(request + signingKey)))}`
}

/** The reply is a script that calls a function with one record. It is read, never run. */
export function readReply(script: string): Answer {
  const [, record] = /^\s*qv\((\{.*\})\)\s*;?\s*$/s.exec(script) ?? []
  if (!record) throw new Error('the map service gave no record')
  return JSON.parse(record)
}
