/** What a geometry is at one size. */
export interface CalculatedGeometry {
  readonly width: number
  readonly height: number
}
