import { Card, PageTitle, Paragraph } from '../../kit/classic/surface.tsx'
import { Icon, iconPaths } from '../../kit/icon.tsx'
import page from '../classic-page.module.css'
import styles from './classic-help-page.module.css'

const answers = [
  {
    icon: iconPaths.spark,
    title: '자동 큐레이션 vs 리메이크',
    text: '자동 큐레이션은 원본 영상 하나만 넣으면 AI가 후킹이 강한 구간을 골라 쇼츠 여러 개를 만들어요. 리메이크는 1~3분짜리 바이럴 쇼츠를 다섯 가지 축으로 분석해서 컨셉이 전혀 다른 변형을 여러 개 만들어요. 처음이라면 자동 큐레이션부터 써 보세요.',
  },
  {
    icon: iconPaths.key,
    title: 'Gemini API 키는 어디서 받나요?',
    text: 'Google AI Studio의 API 키 페이지에서 무료로 발급받을 수 있어요. 하루 1,500번까지 쓸 수 있어서 보통은 이걸로 충분해요.',
  },
  {
    icon: iconPaths.bell,
    title: '자막이 없는 영상은 처리되지 않아요',
    text: '한국어 자동 자막을 가져올 수 있는 영상만 지원해요. 자막이 없는 영상의 말소리를 알아듣는 기능은 다음 버전에 넣을 예정이에요.',
  },
  {
    icon: iconPaths.folder,
    title: 'CapCut에서 결과 여는 방법',
    text: '내보내면 프로젝트가 zip 파일로 만들어져요. 압축을 풀고 나온 폴더를 CapCut의 초안 폴더에 넣으면 바로 열려요. 영상과 소리가 폴더 안에 함께 들어 있어서 다른 PC에서도 그대로 열려요.',
  },
] as const

export default function ClassicHelpPage() {
  return (
    <section className={page.page}>
      <div className={styles.answers}>
        <PageTitle>도움말</PageTitle>
        <Paragraph>막히는 부분이 있으면 여기를 먼저 확인해주세요.</Paragraph>
        {answers.map((answer) => (
          <HelpCard key={answer.title} {...answer} />
        ))}
      </div>
    </section>
  )
}

function HelpCard({ icon, title, text }: (typeof answers)[number]) {
  return (
    <Card padding={20} style={{ display: 'flex', gap: 16 }}>
      <span className={styles.icon}>
        <Icon path={icon} />
      </span>
      <div className={styles.words}>
        <h2>{title}</h2>
        <p>{text}</p>
      </div>
    </Card>
  )
}
