/** What a sign-in, a prompt or a challenge fails with when the user backs out of it. */
export class Cancel {
  readonly name = 'Cancel';
}
