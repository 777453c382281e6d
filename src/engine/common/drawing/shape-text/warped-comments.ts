/** Marks the words of a warped text that have comments. */
import type { CBlockContainer } from '../../../word/blocks/block-container'
import { paragraphsOf } from '../../../word/blocks/container-selection'
import { commentedAreas } from '../../../word/text/drawing/draw-paragraph'
import { colorOfComments } from '../../../word/text/drawing/line-decorations'
import { shownTextMarks } from '../../../word/text/drawing/text-marks'
import { CRunProps } from '../../../word/text/props/run-props'
import type { RendererBase } from '../../graphics/renderer-base'
import { replayPath } from '../text-path/path-recording'
import { TextPathItem } from '../text-path/text-path-records'
import { boxAround, type TextOutline } from './bent-outlines'

const plainProps: Readonly<CRunProps> = new CRunProps().share()

/** Returns rectangles behind the commented words. They are as high as the letters of the line. */
export function commentMarksOf(text: CBlockContainer, outlines: readonly TextOutline[]): readonly TextOutline[] {
  return paragraphsOf(text)
    .flatMap(commentedAreas)
    .flatMap(({ ids, ...area }) => {
      const first = outlines.find(({ baseline }) => baseline > area.top && baseline < area.bottom)
      if (!first) return []
      const { baseline, line } = first
      const box = boxAround(outlines.filter(outline => outline.line === line))
      const [left, right] = [Math.max(area.left, box.left), Math.min(area.right, box.right)]
      const corners = [
        { x: left, y: box.top },
        { x: right, y: box.top },
        { x: right, y: box.bottom },
        { x: left, y: box.bottom },
      ]
      return ids.map(id => {
        const look = new TextPathItem(plainProps)
        look.comment = id
        return { look, parts: [corners], isLetter: false, baseline, line }
      })
    })
}

/** Draws the marks of the comments that the document shows. Thumbnails have none. */
export function drawCommentMarks(renderer: RendererBase, items: readonly TextPathItem[]): void {
  if (renderer.purpose.isThumbnail) return
  const marks = shownTextMarks()
  const isCurrent = ({ comment }: TextPathItem): boolean => comment === marks.currentComment
  // The mark of the current comment is in front of the others.
  for (const { comment = '', paths } of items.toSorted((a, b) => Number(isCurrent(a)) - Number(isCurrent(b)))) {
    if (!marks.showsComment(comment)) continue
    const { R, G, B, A } = colorOfComments([comment], marks)
    renderer.setBrushColor(R, G, B, A)
    for (const path of paths) {
      renderer.beginPath()
      replayPath(path, renderer)
      renderer.fill()
    }
  }
}
