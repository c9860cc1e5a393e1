import { staffById } from '../../../common/staff/staff-roster.ts'
import { renderBoldMarkup } from '../../kit/texts/bold-markup.tsx'
import { memberFace } from '../../staff-pictures/persona-images.ts'
import styles from './company-intro-card.module.css'
import { orgChartGroups } from './org-chart-groups.ts'
import { staffBlurb } from './staff-blurb.ts'

const ways = [
  '왼쪽에서 담당자를 고르거나, 저(Orrin)한테 하고 싶은 걸 말씀만 하세요.',
  'Tembry·Kivra 작가가 영상을 모아오고, Merrit·Zorrow PD가 쇼츠로 만들어요.',
  '원본이 필요하면 Nolwen 팀장이 찾아주고, 완성되면 캡컷·프리미어로 내보내요.',
  '대표님은 방향만 정하고 “맡기기”만 — 나머지는 저희 제작팀이 합니다.',
]

/** What the company is, how one runs it, and who works there. */
export function CompanyIntroCard({ onOpenSettings }: { readonly onOpenSettings: () => void }) {
  return (
    <article className={styles.card}>
      <p>
        이 프로그램은 <b>Tallowin</b>예요. 대표님이 회사를 세우면, 기획·편집·검색을 맡는 전문 담당자들이 대신 일하는{' '}
        <b>가상 제작 오피스</b>죠. 방향만 정하고 <b>“맡기기”</b>만 누르면 링크 하나에서 쇼츠 완성본까지 한 흐름으로
        나와요.
      </p>
      <h3>이렇게 운영해요</h3>
      <ol className={styles.ways}>
        {ways.map((way) => (
          <li key={way}>{way}</li>
        ))}
      </ol>
      <h3>부서별 담당자</h3>
      <ul className={styles.staff}>
        {orgChartGroups
          .flatMap(({ members }) => members)
          .map((member) => {
            const { name, feat } = staffById(member)
            return (
              <li key={member}>
                <img src={memberFace(member)} alt="" draggable={false} />
                <div>
                  <p>
                    <b>{name}</b>
                    {` · ${feat}`}
                  </p>
                  <p className={styles.blurb}>{renderBoldMarkup(staffBlurb(member))}</p>
                </div>
              </li>
            )
          })}
      </ul>
      <p>
        담당자에게 맡기려면 <b>왼쪽 목록</b>에서 이름을 누르세요. 프로필 사진·로고·회사명은{' '}
        <button type="button" onClick={onOpenSettings}>
          설정
        </button>
        에서 바꿀 수 있어요.
      </p>
    </article>
  )
}
