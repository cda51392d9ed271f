const WIDTH = 160;
const HEIGHT = 60;
const PAPER = [244, 250, 249];
const INKS = [
  [24, 105, 94],
  [36, 78, 160],
  [168, 62, 50],
  [104, 62, 150],
];
/** A pixel is an ink and how much of it covers the paper: 4 × 32 make the 128 colours of the picture. */
const SHADES = 32;

/** Each character as strokes on a grid 4 wide and 6 high: "x y x y …", strokes parted by a comma. */
const STROKES: Record<string, string> = {
  0: '1 0 3 0 4 1 4 5 3 6 1 6 0 5 0 1 1 0',
  1: '1 1 2 0 2 6,1 6 3 6',
  2: '0 1 1 0 3 0 4 1 4 2 0 6 4 6',
  3: '0 0 4 0 2 2 4 4 4 5 3 6 1 6 0 5',
  4: '3 6 3 0 0 4 4 4',
  5: '4 0 0 0 0 3 3 2 4 3 4 5 3 6 0 6',
  6: '3 0 1 1 0 3 0 5 1 6 3 6 4 5 4 4 3 3 0 4',
  7: '0 0 4 0 1 6',
  8: '1 0 3 0 4 1 3 3 1 3 0 1 1 0,1 3 0 4 0 5 1 6 3 6 4 5 4 4 3 3',
  9: '4 2 3 3 1 3 0 2 0 1 1 0 3 0 4 1 4 3 3 5 1 6',
  '+': '2 1 2 5,0 3 4 3',
  '=': '0 2 4 2,0 4 4 4',
  '?': '0 1 1 0 3 0 4 1 4 2 2 3 2 4,2 5.7 2 6',
};

type Point = [x: number, y: number];

const between = (from: number, to: number) => from + Math.random() * (to - from);
const anyInk = () => Math.floor(between(0, INKS.length));

/** A GIF of a sum such as "7+5=?". It needs no font and no picture library, so that logging in depends on neither. */
export function drawCaptcha(sum: string): Buffer {
  const pixels = new Uint8Array(WIDTH * HEIGHT);
  for (let count = 0; count < 3; count++) {
    drawLine(pixels, [0, between(0, HEIGHT)], [WIDTH, between(0, HEIGHT)], 0.1, anyInk());
  }
  [...sum].forEach((character, index) => {
    drawCharacter(pixels, character, [(WIDTH / sum.length) * (index + 0.5), HEIGHT / 2 + between(-5, 5)]);
  });
  return toGif(pixels);
}

function drawCharacter(pixels: Uint8Array, character: string, [centreX, centreY]: Point): void {
  const [turn, size, ink] = [between(-0.2, 0.2), between(4.6, 5.4), anyInk()];
  const place = ([gridX, gridY]: number[]): Point => {
    const [x, y] = [(gridX - 2) * size, (gridY - 3) * size];
    return [centreX + x * Math.cos(turn) - y * Math.sin(turn), centreY + x * Math.sin(turn) + y * Math.cos(turn)];
  };
  for (const stroke of STROKES[character].split(',')) {
    const grid = stroke.split(' ').map(Number);
    for (let at = 0; at + 3 < grid.length; at += 2) {
      drawLine(pixels, place(grid.slice(at)), place(grid.slice(at + 2)), 1.6, ink);
    }
  }
}

function drawLine(pixels: Uint8Array, [x1, y1]: Point, [x2, y2]: Point, radius: number, ink: number): void {
  const [dx, dy] = [x2 - x1, y2 - y1];
  const right = Math.min(WIDTH, Math.max(x1, x2) + radius + 1);
  for (let x = Math.max(0, Math.floor(Math.min(x1, x2) - radius)); x < right; x++) {
    for (let y = 0; y < HEIGHT; y++) {
      const along = clamp(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy));
      const cover = clamp(radius + 0.5 - Math.hypot(x - x1 - along * dx, y - y1 - along * dy));
      const shade = Math.round(cover * (SHADES - 1));
      if (shade > pixels[y * WIDTH + x] % SHADES) pixels[y * WIDTH + x] = ink * SHADES + shade;
    }
  }
}

const clamp = (value: number) => Math.min(1, Math.max(0, value));

/** With 128 colours each code is one byte, and stays so as long as a "clear" comes before the table of codes grows. */
function toGif(pixels: Uint8Array): Buffer {
  const [CLEAR, END, RUN] = [128, 129, 100];
  const palette = INKS.flatMap((ink) =>
    Array.from({ length: SHADES }, (_, shade) =>
      PAPER.map((paper, channel) => Math.round(paper + ((ink[channel] - paper) * shade) / (SHADES - 1))),
    ).flat(),
  );
  const size = [WIDTH, 0, HEIGHT, 0];
  const bytes = [...Buffer.from('GIF87a'), ...size, 0xf6, 0, 0, ...palette, 0x2c, 0, 0, 0, 0, ...size, 0, 7];
  for (let at = 0; at < pixels.length; at += RUN) {
    const run = pixels.subarray(at, at + RUN);
    bytes.push(run.length + 1, CLEAR, ...run);
  }
  return Buffer.from([...bytes, 1, END, 0, 0x3b]);
}
