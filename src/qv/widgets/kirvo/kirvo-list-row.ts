/*
 * Setting a member writes its target and value into the cells and hands it on to the bar, whose
 * width follows the row's at each layout.
 */
import { CellHeight } from 'qv/ui/tableViewClasses/cell-height';
import { KirvoUtil } from 'qv/widgets/kirvo/data/kirvo-util';
import { barWidthIn, KirvoRow } from 'qv/widgets/kirvo/kirvo-row';
import { MemberBar } from 'qv/widgets/kirvo/list/member-bar';
import { type Member, textsOf, verdictOf } from 'qv/widgets/kirvo/list/member-figures';

/** A member's row on a tablet: its target, its value in the alert colour, and its bar. */
export class KirvoListRow extends KirvoRow {
  private readonly bar: MemberBar;

  constructor() {
    // Made before `super`, which takes it as an argument, since `this.bar` cannot be assigned
    // until `super` returns.
    const bar = new MemberBar({ height: CellHeight.CONDENSED });
    super({ tagName: 'li', height: CellHeight.CONDENSED }, bar);
    this.bar = bar;
  }

  set member(member: Member) {
    const { target, value } = textsOf(member);
    this.showTexts([target, value]);
    // Index 1 is the value, shown second above; the target keeps its colour.
    this.cells[1].el.style.color = KirvoUtil.getAlertTextColor(...verdictOf(member));
    this.bar.member = member;
  }

  override layout(): void {
    super.layout();
    // Set before the cells validate below.
    this.bar.width = barWidthIn(this.pixelWidth);
    for (const cell of this.cells) cell.validate();
  }
}
