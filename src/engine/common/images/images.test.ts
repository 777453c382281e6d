/*
 * Checks the path of a picture from its id to an address, through loading, to what is drawn, and
 * from the bytes of a user's file to an id and back. Functions of `platform` are replaced by stubs
 * that record requests or return plain objects, so neither network nor canvas is needed.
 * Addresses, loaded pictures and kept pictures are state of modules that the tests share, so the
 * engine is reset before each test.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { platform } from '../base/platform'
import { resetEngine } from '../base/reset-engine'
import { imageAddress, mediaAddressFor, registerImage, setDocumentFolder } from './image-addresses'
import { imageLoader } from './image-loader'
import { largestPicture } from './shown-pictures'
import { dataAddressOf, keepPicture } from './user-pictures'

beforeEach(resetEngine)

describe('image addresses', () => {
  // The folder "media/" may be left out of an id. Ids are encoded part by part: "%" becomes %25,
  // and half a surrogate pair, which encodeURIComponent would refuse with an error, becomes U+FFFD
  // (%EF%BF%BD). A path that climbs out of the media folder has no address, and "//x.example"
  // stays a path in it instead of becoming a host.
  test.each([
    // Image id; address.
    ['image1.png', 'file:///docs/a/media/image1.png'],
    ['media/image1.png', 'file:///docs/a/media/image1.png'],
    ['50% off?.png', 'file:///docs/a/media/50%25%20off%3F.png'],
    ['half \ud83d.png', 'file:///docs/a/media/half%20%EF%BF%BD.png'],
    ['moved.png', 'https://x.example/1.png'],
    ['media/../../secret.png', undefined],
    ['a/../image1.png', 'file:///docs/a/media/image1.png'],
    ['//x.example/1.png', 'file:///docs/a/media///x.example/1.png'],
    ['', undefined],
    ['file:///etc/passwd', undefined],
    ['data:text/html,<b>', undefined],
    ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
    ['https://x.example/2.png', 'https://x.example/2.png'],
  ])('a picture with the id "%s" has the address %s', (id, address) => {
    setDocumentFolder('file:///docs/a/')
    // A registered address takes precedence over the one in the document folder.
    registerImage('moved.png', 'https://x.example/1.png')
    expect(imageAddress(id)).toBe(address)
  })

  test('a document on a server gets pictures by name only from its own folder', () => {
    const addresses = () => ['image1.png', '../account.png', 'added.png'].map(imageAddress)
    // Registered before any folder is set, this address has to survive all three changes of the
    // folder below.
    registerImage('added.png', 'data:image/png;base64,AA==')
    setDocumentFolder('https://x.example/a/letter.docy?key=1')
    expect(addresses()).toEqual(['https://x.example/a/media/image1.png', undefined, 'data:image/png;base64,AA=='])
    setDocumentFolder('https://x.example/b/letter.docy')
    expect(addresses()).toEqual(['https://x.example/b/media/image1.png', undefined, 'data:image/png;base64,AA=='])
    // A blob address has no folder in which names could be looked up, so only the registered
    // picture is still found.
    setDocumentFolder('blob:https://x.example/1')
    expect(addresses()).toEqual([undefined, undefined, 'data:image/png;base64,AA=='])
  })

  test('every address of a picture leads back to its path in the document', () => {
    setDocumentFolder('https://x.example/doc/')
    // Taken before the registration below, this is the address in the folder. It must still lead
    // back to the picture after blob:1 has replaced it.
    const stored = imageAddress('image1.png')!
    registerImage('media/image1.png', 'blob:1')
    registerImage('https://y.example/2.png', 'blob:2')
    expect(imageAddress('image1.png')).toBe('blob:1')
    expect([stored, 'blob:1', 'blob:2', 'blob:3'].map(mediaAddressFor)).toEqual([
      'media/image1.png',
      'media/image1.png',
      'https://y.example/2.png',
      undefined,
    ])
  })
})

test('a picture has its full size, unless phones could not draw so many pixels', () => {
  // The context must exist, since otherwise no copy is made. `toDataURL` is the property by which
  // largestPicture tells a canvas from a picture.
  const canvas = { getContext: () => ({ drawImage() {} }), toDataURL: () => '' }
  platform.createCanvas = (width, height) => ({ ...canvas, width, height }) as unknown as HTMLCanvasElement
  const picture = (naturalWidth: number, naturalHeight: number) => ({ naturalWidth, naturalHeight }) as HTMLImageElement
  expect(largestPicture(picture(4000, 3000))).toMatchObject({ width: 4000, height: 3000 })
  // 5712 × 4284 are about 24.5 million pixels, more than the 16 million allowed. log2(1.53) / 2 is
  // 0.31, rounded up to one halving. The 12 million pixels above need none.
  expect(largestPicture(picture(5712, 4284))).toMatchObject({ width: 2856, height: 2142 })
})

describe('image loader', () => {
  const picture = { naturalWidth: 96, naturalHeight: 48 } as HTMLImageElement
  let requests: string[]

  beforeEach(() => {
    requests = []
    platform.loadPicture = async url => {
      requests.push(url)
      if (url.includes('broken')) throw new Error('No picture')
      return picture
    }
  })

  // Resolves when load() calls back, which it must also do for broken pictures, or the tests would
  // hang.
  const loaded = (...ids: string[]) => new Promise<void>(resolve => imageLoader.load(ids, resolve))

  test('one request serves all callers, whether or not the picture can be loaded', async () => {
    // Together with the request below, two pictures are asked for four times, but the platform
    // gets only two requests.
    const waiting = [loaded('https://a/1', 'https://a/broken'), loaded('https://a/1')]
    const asked = new Promise<void>(resolve => imageLoader.request('https://a/broken', resolve))
    expect(imageLoader.findImage('https://a/1')).toBeUndefined()
    await Promise.all([...waiting, asked])
    expect(requests).toEqual(['https://a/1', 'https://a/broken'])
    expect(imageLoader.findImage('https://a/1')).toBe(picture)
    // 96 pixels are one inch at 96 dpi, so the size is in millimetres: 25.4 by 12.7.
    expect(imageLoader.getNaturalSize('https://a/1')).toEqual({ width: 25.4, height: 12.7 })
    expect(imageLoader.find('https://a/broken')?.status).toBe('broken')
  })

  test('broken pictures can be requested again', async () => {
    await loaded('https://a/1', 'https://a/broken')
    // The elements are evaluated in order: splice() counts two first requests and one retry, and
    // empties the list for the next step.
    expect([await imageLoader.retry(), requests.splice(0).length]).toEqual([false, 3])
    platform.loadPicture = async url => {
      requests.push(url)
      return picture
    }
    // The second retry finds nothing broken, so it returns false and adds no request.
    expect([await imageLoader.retry(), await imageLoader.retry(), requests]).toEqual([
      true,
      false,
      ['https://a/broken'],
    ])
    expect(imageLoader.findImage('https://a/broken')).toBe(picture)
  })

  test('callers do not wait when there is nothing to load', () => {
    let answers = 0
    imageLoader.load([], () => answers++)
    imageLoader.load(['file:///etc/passwd'], () => answers++)
    // There is no await before this check, so both callbacks must have run before load() returned.
    expect([answers, requests.length]).toEqual([2, 0])
  })

  test('isLacking returns whether a painted picture is still loading', async () => {
    const lacks = (id: string) => imageLoader.isLacking(() => imageLoader.findForPainting(id))
    const ids = ['https://a/1', 'https://a/broken', 'file:///etc/passwd']
    // The broken picture lacks only until its request has failed. The last id has no address, so
    // there is nothing to wait for.
    expect(ids.map(lacks)).toEqual([true, true, false])
    await loaded(...ids)
    expect(ids.map(lacks)).toEqual([false, false, false])
  })
})

describe('user pictures', () => {
  // Turns each character into one byte, so codes must stay below 256.
  const file = (text: string) => Uint8Array.from(text, character => character.charCodeAt(0))

  // The four bytes after RIFF can have any value. An SVG may follow a byte order mark, an XML
  // declaration and comments, but not another element such as <html>.
  test.each([
    ['\x89PNG\r\n\x1a\n...', 'png'],
    ['\xff\xd8\xff\xe0', 'jpg'],
    ['GIF89a', 'gif'],
    ['RIFF\x01\x02\x03\x04WEBPVP8 ', 'webp'],
    ['\xef\xbb\xbf<?xml version="1.0"?>\n<!-- a boat -->\n<svg xmlns="x">', 'svg'],
    ['<html><svg>', undefined],
    ['%PDF-1.7', undefined],
    ['', undefined],
  ])('a picture file that begins with %j has the format %s', (text, extension) => {
    // The id is a hexadecimal hash, a dot and the extension, so the second part is the extension.
    expect(keepPicture(file(text))?.split('.')[1]).toBe(extension)
  })

  test('the same picture is stored once, and its data can be read', () => {
    const [one, same, other] = ['GIF89a1', 'GIF89a1', 'GIF89a2'].map(text => keepPicture(file(text))!)
    expect([same === one, other === one]).toEqual([true, false])
    expect(dataAddressOf(one!)).toBe(`data:image/gif;base64,${btoa('GIF89a1')}`)
    // Keeping a picture also registers its data address, which is why it is found without a
    // document folder.
    expect(imageAddress(one!)).toBe(dataAddressOf(one!))
  })
})
