/*
 * Draws lines of daily figures with uPlot and turns a finished chart into a picture. The chart
 * class comes in as an argument, since the import here is only a type. `drawLines` leaves out
 * uPlot's own legend, so `pictureOf` writes the names itself, above a copy of the chart's canvas.
 */
import type uPlot from 'uplot'

export interface Line {
  name: string
  /**
   * By index, as the day names are; null is a day without a figure, and the line is drawn across
   * it.
   */
  values: readonly (number | null)[]
  color: string
}

/** Whoever uses the chart moves its cursor. */
const nothing = () => null
const bind = { mousedown: nothing, mouseup: nothing, click: nothing, dblclick: nothing, mousemove: nothing, mouseleave: nothing, mouseenter: nothing }
const short = new Intl.NumberFormat('zh-CN', { notation: 'compact' })

export function drawLines(Chart: typeof uPlot, place: HTMLElement, categories: readonly string[], lines: readonly Line[], drawn: () => void) {
  const { fontFamily, color } = getComputedStyle(place)
  const axis: uPlot.Axis = { font: `12px ${fontFamily}`, stroke: color, ticks: { show: false } }
  const grid = { stroke: '#dfe3ea', width: 1 }
  // Only the first name is measured: ten characters give each label at least 88 pixels and the
  // right edge 40.
  const letters = categories[0]?.length ?? 0
  // The x values are indexes into `categories`. Zero is kept in view, and with no figure above it
  // the y axis ends at 1, so that it still has a height.
  return new Chart({
    width: place.clientWidth,
    height: place.clientHeight,
    // Half of the last day's name stands beyond its figures: over New Year it has the year.
    padding: [null, letters * 4, null, null],
    legend: { show: false },
    hooks: { draw: [drawn] },
    cursor: { y: false, drag: { x: false }, bind },
    scales: { x: { time: false, range: () => [0, categories.length - 1] }, y: { range: (_, least, most) => [Math.min(least, 0), most > 0 ? most * 1.05 : 1] } },
    axes: [
      { ...axis, grid: { show: false }, size: 24, gap: 4, incrs: [1, 2, 5, 10, 20, 50, 100, 200, 500], space: letters * 8 + 8, values: (_, days) => days.map((day) => categories[day] ?? '') },
      { ...axis, grid, size: 52, values: (_, amounts) => amounts.map((amount) => short.format(amount)) },
    ],
    series: [{}, ...lines.map(({ name, color, values }) => ({
      label: name, stroke: color, width: 2, paths: Chart.paths.spline!(), spanGaps: true,
      points: { show: values.includes(null) },
    }))],
  }, [categories.map((_, day) => day), ...lines.map(({ values }) => categories.map((_, day) => values[day] ?? null))], place)
}

/** The lines with their names above them. */
export function pictureOf(chart: uPlot, lines: readonly Line[]) {
  const drawn = chart.ctx.canvas
  // The canvas counts device pixels and the chart CSS pixels: at a ratio of 2 a row of names is 48
  // high.
  const scale = drawn.width / chart.width
  const [row, half] = [24 * scale, drawn.width / 2]
  // Two names share a row: at scale 1, three lines take two rows and 12 pixels more, 60 in all.
  const top = Math.ceil(lines.length / 2) * row + row / 2
  const canvas = Object.assign(document.createElement('canvas'), { width: drawn.width, height: drawn.height + top })
  const paper = canvas.getContext('2d')!
  // Without this ground the bare parts of the picture would be transparent.
  paper.fillStyle = '#fff'
  paper.fillRect(0, 0, canvas.width, canvas.height)
  paper.font = `${14 * scale}px ${getComputedStyle(chart.root).fontFamily}`
  for (const [index, { name, color }] of lines.entries()) {
    paper.fillStyle = color
    paper.fillText(`■ ${name}`, (index % 2) * half + row / 2, (Math.floor(index / 2) + 1) * row)
  }
  paper.drawImage(drawn, 0, top)
  return canvas.toDataURL()
}
