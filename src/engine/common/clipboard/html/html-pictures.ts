/** Loads the pictures of pasted HTML into the document. Pictures that can't be fetched from the web remain links. */
import { withinTime } from '../../base/within-time'
import { imageLoader } from '../../images/image-loader'
import { fetchPicture, keepPictureData, longestPictureWait } from '../../images/user-pictures'
import type { HtmlNode } from './html-node'
import { readLength } from './css-values'
import { StyleCascade } from './style-cascade'

/** Picture ids by the `src` attribute of their elements. */
export type PictureIds = ReadonlyMap<string, string>

function sourcesIn(root: HtmlNode): ReadonlySet<string> {
  const sources = new Set<string>()
  for (const node of root.all()) if (node.name === 'img') sources.add(node.attribute('src') ?? '')
  return sources
}

const isWebAddress = (source: string): boolean => /^https?:/i.test(source)

/** Whether any picture has to be fetched from the web, which can take long. */
export function hasPicturesElsewhere(root: HtmlNode): boolean {
  return [...sourcesIn(root)].some(isWebAddress)
}

/**
 * Loads all pictures. The promise resolves when each of them is loaded or has failed, or after `longestPictureWait`.
 */
export async function loadHtmlPictures(root: HtmlNode): Promise<PictureIds> {
  const ids = new Map<string, string>()
  const load = async (source: string): Promise<void> => {
    const id = keepInHost(source) ?? (/^data:image\//i.test(source) ? keepPictureData(source) : undefined)
    if (id !== undefined) ids.set(source, id)
    else if (isWebAddress(source)) {
      // The web address is used as the id until the picture is loaded.
      ids.set(source, source)
      ids.set(source, await fetchPicture(source))
    }
  }
  const loadAll = async (): Promise<void> => {
    await Promise.all(Array.from(sourcesIn(root), load))
    if (ids.size > 0) await new Promise<void>(done => imageLoader.load(ids.values(), done))
  }
  await withinTime(loadAll(), longestPictureWait)
  return new Map(ids)
}

/** Returns the id of a picture that a native app around the page stores itself, or undefined without such an app. */
function keepInHost(source: string): string | undefined {
  const host: unknown = Reflect.get(globalThis, 'native')
  if (typeof host !== 'object' || host === null || !('GetImageUrl' in host)) return undefined
  return typeof host.GetImageUrl === 'function' ? String(host.GetImageUrl(source)) : undefined
}

/**
 * Smallest width and height, in mm, of a picture that users can see. Smaller pictures are only there to count readers.
 */
const smallestSeen = 1

/** Whether a visible picture couldn't be loaded, for example because it is in a local file. */
export function isPictureMissing(root: HtmlNode, ids: PictureIds): boolean {
  const missing = [...root.all()].filter(({ name }) => name === 'img').filter(img => isMissing(img, ids))
  const styles = missing.length > 0 ? new StyleCascade(root) : undefined
  return missing.some(img => {
    const sizes = ['width', 'height'].map(name => readLength(styles?.get(img, name)) ?? Infinity)
    return Math.min(...sizes) >= smallestSeen && styles?.get(img, 'display') !== 'none'
  })
}

function isMissing(img: HtmlNode, ids: PictureIds): boolean {
  const source = img.attribute('src')?.trim() ?? ''
  return source !== '' && !ids.has(img.attribute('src') ?? '')
}

/** Width and height, in mm, of a picture whose size is unknown. */
const sizeWithoutPicture = 50

/**
 * Returns the size of a picture in mm, as set on its element. A missing side is calculated from the natural size of the
 * picture.
 */
export function getPictureSize(img: HtmlNode, styles: StyleCascade, id: string): { width: number; height: number } {
  const [width, height] = ['width', 'height'].map(name => readLength(styles.get(img, name)) ?? 0) as [number, number]
  if (width > 0 && height > 0) return { width, height }
  const natural = imageLoader.getNaturalSize(id) ?? { width: sizeWithoutPicture, height: sizeWithoutPicture }
  const ratio = natural.height / natural.width
  if (width > 0) return { width, height: width * ratio }
  return height > 0 ? { width: height / ratio, height } : natural
}
