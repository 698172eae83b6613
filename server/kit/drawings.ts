// Small drawings in place of photographs, on a tile of 200 by 200.
const shapes = {
  cup: `<path d="M62 62h76l-9 98a8 8 0 0 1-8 7H79a8 8 0 0 1-8-7z" fill="#fff" fill-opacity=".92"/>
    <path d="M67 92h66l-6 66a5 5 0 0 1-5 4H78a5 5 0 0 1-5-4z" fill="COLOUR"/><path d="M56 52h88v12H56z" rx="5" fill="#fff"/>
    <path d="m112 52 10-30 14-4" stroke="#fff" stroke-width="7" fill="none" stroke-linecap="round"/>
    <circle cx="88" cy="148" r="6" fill="#fff" fill-opacity=".5"/><circle cx="108" cy="143" r="6" fill="#fff" fill-opacity=".5"/>`,
  cake: `<ellipse cx="100" cy="150" rx="66" ry="15" fill="#fff" fill-opacity=".9"/>
    <rect x="55" y="88" width="90" height="55" rx="12" fill="COLOUR"/><rect x="55" y="88" width="90" height="22" rx="11" fill="#fff" fill-opacity=".55"/>
    <path d="M100 60c10 6 10 18 0 24-10-6-10-18 0-24z" fill="#fff"/>`,
  tin: `<rect x="62" y="66" width="76" height="98" rx="8" fill="COLOUR"/><rect x="58" y="48" width="84" height="24" rx="7" fill="#fff"/>
    <rect x="78" y="88" width="44" height="54" rx="4" fill="#fff" fill-opacity=".9"/>
    <path d="M100 96c14 12 14 26 0 38-14-12-14-26 0-38z" fill="COLOUR"/>`,
  jar: `<rect x="66" y="74" width="68" height="88" rx="16" fill="#fff" fill-opacity=".85"/><rect x="72" y="52" width="56" height="20" rx="6" fill="COLOUR"/>
    <circle cx="88" cy="136" r="11" fill="COLOUR"/><circle cx="112" cy="140" r="11" fill="COLOUR"/><circle cx="101" cy="118" r="11" fill="COLOUR"/>`,
  bottle: `<rect x="88" y="30" width="24" height="16" rx="4" fill="COLOUR"/><path d="M90 46h20v18c14 8 18 18 18 32v64a8 8 0 0 1-8 8H80a8 8 0 0 1-8-8V96c0-14 4-24 18-32z" fill="#fff" fill-opacity=".9"/>
    <rect x="72" y="104" width="56" height="36" fill="COLOUR"/>`,
  box: `<path d="M50 74h100v84a8 8 0 0 1-8 8H58a8 8 0 0 1-8-8z" fill="#fff" fill-opacity=".9"/><path d="M58 46h84l8 28H50z" fill="COLOUR"/><rect x="70" y="96" width="60" height="40" rx="6" fill="COLOUR"/>`,
  lotus: `<path d="M100 52c20 24 20 54 0 82-20-28-20-58 0-82z" fill="#fff"/><path d="M54 82c30 4 44 24 46 54-30-2-46-22-46-54z" fill="#fff" fill-opacity=".8"/>
    <path d="M146 82c-30 4-44 24-46 54 30-2 46-22 46-54z" fill="#fff" fill-opacity=".8"/><rect x="52" y="146" width="96" height="8" rx="4" fill="COLOUR"/>`,
  basket: `<path d="M60 96a40 40 0 0 1 80 0" fill="none" stroke="#fff" stroke-width="8"/><path d="M48 96h104l-12 62a8 8 0 0 1-8 6H68a8 8 0 0 1-8-6z" fill="COLOUR"/>
    <path d="M48 96h104l-3 16H51z" fill="#fff" fill-opacity=".85"/>`,
  person: `<circle cx="100" cy="80" r="30" fill="#fff"/><path d="M44 168c4-34 26-50 56-50s52 16 56 50z" fill="#fff" fill-opacity=".9"/>`,
  house: `<path d="M40 92 100 48l60 44v10H40z" fill="#fff"/><rect x="54" y="102" width="92" height="56" fill="#fff" fill-opacity=".85"/><rect x="88" y="118" width="24" height="40" rx="3" fill="COLOUR"/>`,
}

/**
 * Taken from the keys of `shapes`, so a drawing added there can be asked for at once, and a
 * misspelt name fails the type check.
 */
export type Shape = keyof typeof shapes

/**
 * Fills in each COLOUR of the shape, four in `jar` and one in `cup`; the white parts stay white.
 * `person` has none, so there only `tile` makes a difference. Both values go into attributes as
 * written and must be SVG paints such as #fff. The radius of 0 leaves the tile square.
 */
export function drawing(shape: Shape, tile: string, colour: string) {
  return svg(tile, 0, shapes[shape].replaceAll('COLOUR', colour))
}

/** A round mark with one character, as the checkout shows it for a way to pay. */
export function mark(character: string, tile: string) {
  // A radius of 100 on a tile of 200 makes it a full circle. `y` is the baseline and not the
  // middle, which is why it lies below 100. At size 104 one full-width character fits, while two
  // would need about 208.
  return svg(tile, 100, `<text x="100" y="136" font-size="104" font-weight="700" text-anchor="middle" fill="#fff" font-family="sans-serif">${character}</text>`)
}

/**
 * Gives UTF-8 bytes, which is what XML assumes when no encoding is declared, so a Chinese
 * character in `mark` comes out right. The tile is drawn first because later elements cover
 * earlier ones. Having a `viewBox` but no width or height, the picture scales to the place where
 * it is shown. As a `const`, this exists only once the module has run to here, so `drawing` and
 * `mark` can't be called further up while it loads.
 */
const svg = (tile: string, round: number, content: string) =>
  new TextEncoder().encode(`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200"><rect width="200" height="200" rx="${round}" fill="${tile}"/>${content}</svg>`)
