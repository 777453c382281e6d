import { FetchError, type Platform } from '../base/platform'

/** Platform of a web page. The page's entry file passes it to `installPlatform`. */
export const pagePlatform: Platform = {
  createCanvas(width, height) {
    const canvas = document.createElement('canvas')
    canvas.width = width
    canvas.height = height
    return canvas
  },

  // A canvas can be exported only if all its pictures were loaded with permission to read them, which not every server
  // gives.
  loadPicture: url => loadImage(url, 'anonymous').catch(() => loadImage(url, null)),

  now: () => Date.now(),
  elapsed: () => performance.now(),
  requestFrame: callback => requestAnimationFrame(callback),
  cancelFrame: id => cancelAnimationFrame(id),

  get baseAddress() {
    return document.baseURI
  },
  fetchBytes,
  fetchText: async url => new TextDecoder().decode(await fetchBytes(url)),

  // The app that stores the file can decode a data URL, but can't read a blob of this page.
  fileAddress: (bytes, mimeType) =>
    new Promise((resolve, reject) => {
      const reader = new FileReader()
      reader.onload = () => resolve(String(reader.result))
      reader.onerror = () => reject(reader.error ?? new Error('The file could not be encoded'))
      reader.readAsDataURL(new Blob([bytes], { type: mimeType }))
    }),

  openAddress(url) {
    const link = document.createElement('a')
    link.href = url
    link.rel = 'noopener noreferrer'
    // Mail and telephone links start another program and shouldn't leave an empty window behind.
    if (/^https?:/i.test(url)) link.target = '_blank'
    link.click()
  },

  screen: {
    get pixelRatio() {
      return devicePixelRatio
    },
    get isTouch() {
      return matchMedia('(pointer: coarse)').matches
    },
  },
}

/**
 * Fetches a file. XMLHttpRequest can also read files from disk, from which phones serve the page. Their status is 0,
 * and they have a body only if reading succeeded.
 */
function fetchBytes(url: string): Promise<Uint8Array<ArrayBuffer>> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    const fail = () => reject(new FetchError(url, request.status))
    request.onerror = fail
    request.onload = () => {
      const { status } = request
      const body: unknown = request.response
      const isReceived = body instanceof ArrayBuffer && (status === 0 ? body.byteLength > 0 : status < 300)
      if (isReceived) resolve(new Uint8Array(body))
      else fail()
    }
    try {
      request.open('GET', url)
      request.responseType = 'arraybuffer'
      request.send()
    } catch {
      fail()
    }
  })
}

function loadImage(url: string, crossOrigin: HTMLImageElement['crossOrigin']): Promise<HTMLImageElement> {
  return new Promise((resolve, reject) => {
    const image = new Image()
    image.crossOrigin = crossOrigin
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('No picture could be loaded from the address'))
    image.src = url
  })
}
