interface Size {
  readonly width: number
  readonly height: number
}

/** Position of a thumbnail, in layout pixels of the strip. The page number is below it. */
export interface ThumbnailPlace extends Size {
  readonly x: number
  readonly y: number
}

interface ThumbnailColumn {
  readonly width: number
  /** Space above each thumbnail and at the end. */
  readonly gap: number
  readonly labelHeight: number
}

/** Places thumbnails below each other. The longer side of each is as long as the column is wide. */
export function layOutThumbnails(
  pages: readonly Size[],
  { width: side, gap, labelHeight }: ThumbnailColumn,
): { readonly places: readonly ThumbnailPlace[]; readonly height: number } {
  let y = gap
  const places = pages.map(page => {
    const scale = side / Math.max(page.width, page.height)
    const [width, height] = [page.width, page.height].map(length => Math.max(Math.trunc(length * scale), 1)) as [
      number,
      number,
    ]
    const place = { x: Math.trunc((side - width) / 2), y, width, height }
    y += height + labelHeight + gap
    return place
  })
  return { places, height: y }
}
