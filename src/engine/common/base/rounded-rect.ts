type Path = Pick<CanvasPath, 'moveTo' | 'lineTo' | 'quadraticCurveTo' | 'closePath'>

/**
 * Adds a rectangle with rounded corners to a path, clockwise from its upper edge. `radius` must be at most half of each
 * side.
 */
export function addRoundedRect(path: Path, x: number, y: number, width: number, height: number, radius: number): void {
  const [right, bottom] = [x + width, y + height]
  path.moveTo(x + radius, y)
  path.lineTo(right - radius, y)
  path.quadraticCurveTo(right, y, right, y + radius)
  path.lineTo(right, bottom - radius)
  path.quadraticCurveTo(right, bottom, right - radius, bottom)
  path.lineTo(x + radius, bottom)
  path.quadraticCurveTo(x, bottom, x, bottom - radius)
  path.lineTo(x, y + radius)
  path.quadraticCurveTo(x, y, x + radius, y)
  path.closePath()
}
