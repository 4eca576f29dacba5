/** How well the learner remembered. The numbers are those in the review log. */
export const Rating = { again: 1, hard: 2, good: 3, easy: 4 } as const;

export type Rating = (typeof Rating)[keyof typeof Rating];

export const ratings: readonly Rating[] = [Rating.again, Rating.hard, Rating.good, Rating.easy];
