import { defaultSidebarGroups } from '../../../common/staff/sidebar-groups.ts'
import { staffById } from '../../../common/staff/staff-roster.ts'
import { memberFace } from '../../staff-pictures/persona-images.ts'
import styles from './org-chart-card.module.css'

/** The representative above all departments. */
export function OrgChartCard({ company, rep }: { readonly company: string; readonly rep: string }) {
  const name = rep || '대표님'
  const [initial] = name
  return (
    <figure className={styles.chart} aria-label="조직도">
      <div className={styles.owner}>
        <span className={styles.badge} aria-hidden="true">
          {initial}
        </span>
        <strong>{name}</strong>
        <span className={styles.post}>{`대표 · ${company}`}</span>
      </div>
      <div className={styles.departments}>
        {defaultSidebarGroups.map(({ label, members }) => (
          <section key={label} className={styles.department}>
            <h3>{label}</h3>
            <ul>
              {members.map((member) => (
                <li key={member}>
                  <img src={memberFace(member)} alt="" draggable={false} />
                  <span>
                    <b>{staffById(member).name}</b>
                    <small>{staffById(member).feat}</small>
                  </span>
                </li>
              ))}
            </ul>
          </section>
        ))}
      </div>
    </figure>
  )
}
