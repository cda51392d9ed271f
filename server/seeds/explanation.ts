import { secondsOf, stamped, type MarkingContent } from '@/records/board/recording';
import type { BoardCommand } from '@/records/board/room-message';
import { CMD, guid } from '@/records/board/sketchpad';
import { strokeThrough } from '@/records/board/stroke';
import type { QuestionReply } from '@/records/question';
import { seedPicture, seedSound } from './seed-files';

type Timeline = [tick: number, BoardCommand & { code: string }][];
type Explanation = Omit<QuestionReply, 'questionId'>;

/** As wide as the pictures, so the points below are their pixels. */
const SCREEN = { sw: 1280, sh: 800 };
const PEN_WIDTH = 3;
const [RED, BLUE] = ['#FF0000', '#0000FF'];
const LAST_TICK = 40;

/** The teacher's hand: each sign is one stroke, some 50 high. A point that stands twice makes a corner. */
const SIGNS = {
  '0': '17,0 3,8 -2,34 8,53 26,46 32,18 22,-1 11,4',
  '2': '1,12 10,-2 28,1 29,20 8,40 0,50 0,50 16,47 35,49',
  '3': '2,7 16,-3 31,7 22,21 11,24 11,24 30,27 31,45 12,53 0,45',
  '4': '21,0 9,20 -2,35 -2,35 37,33 37,33 26,34 26,34 27,9 27,9 24,53',
  V: '0,2 7,28 14,50 14,50 24,22 36,-1',
  Ω: '-2,50 14,49 14,49 0,32 3,7 24,-3 43,9 43,33 29,48 29,48 48,48',
  '✓': '0,26 10,40 20,54 20,54 46,16 82,-14',
  underline: '0,1 22,3 52,-1 84,1',
  longUnderline: '0,3 40,0 90,3 140,-1 188,0',
  ring: '16,-28 -14,-32 -32,-4 -20,31 16,32 33,2 18,-32 -6,-34',
  wideRing: '30,-33 -26,-37 -58,-6 -36,35 32,36 62,2 36,-34 -4,-40',
  current: '60,112 14,116 -2,96 0,30 10,2 60,-2 160,2 250,-1',
  arrowhead: '-20,-12 0,0 0,0 -19,14',
};

/** Why 6 V over 0.2 A is not the second resistor: marks on the problem, one slip that is erased, then his own notes. */
export function circuitExplanation(): Explanation {
  const notes = seedPicture('notes-circuit.webp');
  const slip = draw('3', 1048, 88, RED);
  const timeline: Timeline = [
    [3, draw('underline', 436, 121, RED)],
    [5, draw('underline', 616, 119, RED)],
    [7, draw('underline', 582, 186, RED)],
    [10, draw('current', 848, 250, BLUE)],
    [11, draw('arrowhead', 1098, 249, BLUE)],
    [14, draw('2', 868, 90, RED)],
    [15, draw('V', 910, 91, RED)],
    [17, slip],
    [20, { code: CMD.deleted, id: slip.id }],
    [21, draw('4', 1046, 87, RED)],
    [22, draw('V', 1092, 89, RED)],
    [25, draw('ring', 323, 355, RED)],
    [28, { code: CMD.cleared }],
    [28, { code: 'syncImage', url: notes, showLockCtrl: true, ...SCREEN }],
    [30, draw('longUnderline', 678, 125, BLUE)],
    [32, draw('wideRing', 786, 303, BLUE)],
    [34, draw('2', 804, 374, RED)],
    [35, draw('0', 848, 373, RED)],
    [36, draw('Ω', 900, 374, RED)],
    [38, draw('✓', 984, 372, RED)],
  ];
  return recording(timeline, notes);
}

/** Fits any problem: its givens are underlined, and the pupil's way gets a tick. */
export function briefExplanation(): Explanation {
  const timeline: Timeline = [
    [6, draw('longUnderline', 250, 121, RED)],
    [18, draw('longUnderline', 420, 186, RED)],
    [34, draw('✓', 984, 372, RED)],
  ];
  return recording(timeline, null);
}

function recording(timeline: Timeline, imgUrl: string | null): Explanation {
  const content: MarkingContent = {
    cmdList: timeline.map(([tick, command]) => stamped(command, tick)),
    screen: { w: SCREEN.sw, h: SCREEN.sh },
  };
  const duration = secondsOf(LAST_TICK);
  return { duration, voiceUrl: seedSound(duration), imgUrl, content: JSON.stringify(content) };
}

function draw(sign: keyof typeof SIGNS, left: number, top: number, color: string) {
  const points = SIGNS[sign].split(' ').map((point) => {
    const [x, y] = point.split(',').map(Number);
    return { x: left + x, y: top + y };
  });
  return { code: CMD.path, id: guid(), type: 'path', svg: strokeThrough(points, color, PEN_WIDTH), ...SCREEN };
}
