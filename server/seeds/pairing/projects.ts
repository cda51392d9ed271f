/*
 * Stores one project for each entry of PROJECTS, joining its id, title and state there with its
 * texts and survey steps from STORIES. The steps are spread over three numbered pairs of text and
 * time, and their dates are counted back from the moment of seeding.
 */
import { projects } from '../../data/pairing/projects';
import { DAY, timeText } from '../../frame/time';
import { seedPicture } from '../seed-files';
import { PROJECTS } from './pairing-table';

interface Story {
  /** Without one, the app shows its default picture. */
  picture?: string;
  /**
   * HTML, which seedProjects wraps in a paragraph.
   */
  summary: string;
  /**
   * Plain text; seedProjects appends the note that the project is fictional.
   */
  report: string;
  /** The surveys that are completed, each with the days since. */
  steps: [text: string, daysAgo: number][];
}

/**
 * Keyed by the names in PROJECTS, so a project added there without a story here does not compile.
 */
const STORIES: Record<keyof typeof PROJECTS, Story> = {
  signing: {
    picture: 'project-mountains.webp',
    summary: '放学要走一小时山路的孩子，想要一张<b>有灯的书桌</b>，和一个能一起做题的朋友。',
    report: '学校在半山腰，多数孩子由祖辈照看，作业遇到难题时身边没有人可以问。村里去年通了网络，缺的是灯和设备。',
    steps: [
      ['走访了两所村小，和校长、班主任初步确定了名单。', 62],
      ['逐户家访，核实了家庭情况，并在每家测试了网络。', 25],
    ],
  },
  running: {
    picture: 'project-island.webp',
    summary: '岛上的小学只有四位老师。设备已经送到，小伙伴们每周一起完成任务。',
    report: '渡船一天两班，孩子们很少有机会上课外辅导。结对以后，他们给城里的朋友讲潮汐，朋友给他们讲应用题。',
    steps: [
      ['随渡船上岛，了解了学校的课程和师资。', 140],
      ['完成家访，确认了收货地址和网络环境。', 110],
      ['设备全部签收，第一次回访时都在正常使用。', 12],
    ],
  },
  surveyed: {
    picture: 'project-terraces.webp',
    summary: '三个寨子共用一所小学。志愿者正在逐户家访，现在可以预约结对。',
    report: '农忙时节，孩子们放学后先帮家里干活，天黑才开始写作业。英语是他们最想有人陪着练的一门课。',
    steps: [['和当地公益组织一起走访了学校，收到了老师的推荐名单。', 18]],
  },
  begun: {
    picture: 'project-grassland.webp',
    summary: '牧区的寄宿生想找一位朗读伙伴。我们正在联系当地学校。',
    report: '孩子们两周回一次家，晚自习后有半小时可以使用网络。我们想先弄清楚，这半小时怎样用最好。',
    steps: [],
  },
  planned: {
    summary: '为河谷里的教学点添一个图书角，再为每位小读者找一位书友。',
    report: '项目还在筹备，走访的时间确定后会在这里公布。',
    steps: [],
  },
};

export function seedProjects(): void {
  for (const name of Object.keys(PROJECTS) as (keyof typeof PROJECTS)[]) {
    const { picture, summary, report, steps } = STORIES[name];
    // Steps not yet taken become empty strings: surveyed has one, so step2 and step3 stay empty. A
    // fourth step would be dropped silently. Texts and times are taken from the same array in the
    // same order, which keeps each pair together.
    const [step1 = '', step2 = '', step3 = ''] = steps.map(([text]) => text);
    const [step1Time = '', step2Time = '', step3Time = ''] = steps.map(([, days]) => timeText(Date.now() - days * DAY));
    projects.add({
      ...PROJECTS[name],
      creater: 'Mireval项目组（示例）',
      imgUrl: picture ? seedPicture(picture) : '',
      content: `<p>${summary}</p>`,
      contents: `${report}（示例项目，人物与经过均为虚构。）`,
      ...{ step1, step1Time, step2, step2Time, step3, step3Time },
    });
  }
}
