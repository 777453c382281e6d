import { FetchError, type Platform } from '../../../../../engine/common/base/platform'

/** The engine's platform in a web view. */
export const browserPlatform: Platform = {
  createCanvas(width, height) {
    return Object.assign(document.createElement('canvas'), { width, height })
  },

  async loadPicture(url) {
    const picture = new Image()
    picture.src = url
    await picture.decode()
    return picture
  },

  now: () => Date.now(),
  elapsed: () => performance.now(),
  requestFrame: callback => requestAnimationFrame(callback),
  cancelFrame: id => cancelAnimationFrame(id),

  async fetchBytes(url) {
    return new Uint8Array(await request(url, 'arraybuffer', (body: ArrayBuffer) => body.byteLength))
  },

  fetchText: url => request(url, 'text', (body: string) => body.length),

  /** The native part of the app can decode a data address by itself; a blob address it cannot read. */
  fileAddress(bytes, mimeType) {
    return new Promise((resolve, reject) => {
      const reader = new FileReader()
      reader.onload = () => resolve(String(reader.result))
      reader.onerror = () => reject(reader.error ?? new Error('The file could not be read'))
      reader.readAsDataURL(new Blob([bytes], { type: mimeType }))
    })
  },

  openAddress(url) {
    window.open(url, '_blank', 'noopener')
  },

  screen: {
    get pixelRatio() {
      return window.devicePixelRatio || 1
    },
    get isTouch() {
      return matchMedia('(pointer: coarse)').matches
    },
  },
}

/** Files from disk answer with the status 0, which is a success when a body came. */
function request<Body>(url: string, type: XMLHttpRequestResponseType, lengthOf: (body: Body) => number): Promise<Body> {
  return new Promise((resolve, reject) => {
    const call = new XMLHttpRequest()
    const fail = () => reject(new FetchError(url, call.status))
    call.open('GET', url)
    call.responseType = type
    call.onload = () => {
      const body: Body | null = call.response
      const isSuccess = call.status === 0 ? body && lengthOf(body) > 0 : call.status >= 200 && call.status < 300
      if (isSuccess && body !== null) resolve(body)
      else fail()
    }
    call.onerror = fail
    call.send()
  })
}
