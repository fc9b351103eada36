import dayjs from 'dayjs';

export const dayText = (time: Date | string) => dayjs(time).format('DD MMM YYYY');

/** From "YYYY-MM-DD". At local midnight it would be the day before in UTC. */
export const birthDateOf = (day: string) => (day ? new Date(`${day}T12:00:00Z`) : null);

/** The same day in every time zone. */
export const birthdayText = (dob: Date) => dayText(dob.toISOString().slice(0, 'YYYY-MM-DD'.length));
