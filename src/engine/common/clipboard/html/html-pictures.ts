/** Pictures of pasted HTML become part of the document; from where that is not allowed, they stay where they are. */
import { withinTime } from '../../base/within-time'
import { imageLoader } from '../../images/image-loader'
import { fetchPicture, keepPictureData, longestPictureWait } from '../../images/user-pictures'
import type { HtmlNode } from './html-node'
import { readLength } from './css-values'
import { StyleCascade } from './style-cascade'

/** The ids of the pictures, by the sources of their elements. */
export type PictureIds = ReadonlyMap<string, string>

function sourcesIn(root: HtmlNode): ReadonlySet<string> {
  const sources = new Set<string>()
  for (const node of root.all()) if (node.name === 'img') sources.add(node.attribute('src') ?? '')
  return sources
}

const isWebAddress = (source: string): boolean => /^https?:/i.test(source)

/** Some have to be fetched, which can take long. */
export function hasPicturesElsewhere(root: HtmlNode): boolean {
  return [...sourcesIn(root)].some(isWebAddress)
}

/** Ends when every picture has come or is known not to. */
export async function loadHtmlPictures(root: HtmlNode): Promise<PictureIds> {
  const ids = new Map<string, string>()
  const load = async (source: string): Promise<void> => {
    const kept = keepInHost(source) ?? (/^data:image\//i.test(source) ? keepPictureData(source) : undefined)
    if (kept !== undefined) ids.set(source, kept)
    else if (isWebAddress(source)) {
      // One that does not come in time stays there.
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

/** A native program around the page may keep the pictures of its documents by itself. */
function keepInHost(source: string): string | undefined {
  const host: unknown = Reflect.get(globalThis, 'native')
  if (typeof host !== 'object' || host === null || !('GetImageUrl' in host)) return undefined
  return typeof host.GetImageUrl === 'function' ? String(host.GetImageUrl(source)) : undefined
}

/** In mm: smaller ones only count those who read. */
const smallestSeen = 1

/** Some that would be seen stand where no page can read them, as those that programs keep in files. */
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

/** In mm. */
const sizeWithoutPicture = 50

/** In mm, as the element says; otherwise that of the picture itself, or a square. */
export function getPictureSize(img: HtmlNode, styles: StyleCascade, id: string): { width: number; height: number } {
  const [width, height] = ['width', 'height'].map(name => readLength(styles.get(img, name)) ?? 0) as [number, number]
  if (width > 0 && height > 0) return { width, height }
  const natural = imageLoader.getNaturalSize(id) ?? { width: sizeWithoutPicture, height: sizeWithoutPicture }
  const ratio = natural.height / natural.width
  if (width > 0) return { width, height: width * ratio }
  return height > 0 ? { width: height / ratio, height } : natural
}
