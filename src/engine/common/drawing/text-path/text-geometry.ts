/*
 * Converts the recorded letters of a document into one geometry whose coordinates are strings in
 * EMU. It takes the `Text` list of each line, so shading, underlines and the other lists are left
 * out.
 */
import { emuPerMillimetre } from '../../base/constants/units'
import { GeometryBuilder, type Geometry } from '../geometry/geometry'
import { PathCommandId } from '../geometry/path-commands'
import { replayPath, type RecordedPath } from './path-recording'
import { LineList, type TextPathDocument } from './text-path-records'

/** Returns the letters as the geometry of a drawing, with one path for each recorded path. */
export function toGeometry({ paragraphs }: TextPathDocument): Readonly<Geometry> {
  const builder = new GeometryBuilder()
  for (const { lines } of paragraphs) {
    for (const line of lines) {
      for (const { paths } of line.items(LineList.Text)) for (const path of paths) addPath(builder, path)
    }
  }
  return builder.build()
}

function addPath(builder: GeometryBuilder, path: RecordedPath): void {
  // A path without commands would otherwise add an empty path to the geometry.
  if (path.numbers.length === 0) return
  builder.startPath({ fill: path.isFilled ? 'norm' : 'none', stroke: path.isStroked })
  const add = (id: PathCommandId, ...values: readonly number[]): void => {
    // `replayPath` has already added the position of the path. With x = 10 mm, a coordinate of 2.5
    // arrives as 12.5 and becomes "450000".
    builder.addCommand({ id, values: values.map(value => String(value * emuPerMillimetre)) })
  }
  replayPath(path, {
    moveTo: (x, y) => add(PathCommandId.moveTo, x, y),
    lineTo: (x, y) => add(PathCommandId.lnTo, x, y),
    // The pen type requires this method, though recorded paths contain no quadratic curves.
    quadTo: (...points) => add(PathCommandId.quadBezTo, ...points),
    curveTo: (...points) => add(PathCommandId.cubicBezTo, ...points),
    closePath: () => add(PathCommandId.close),
  })
}
