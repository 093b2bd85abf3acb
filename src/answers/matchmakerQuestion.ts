/** The question is asked at the end of the sign-up, or later in a good moment. */
export const MATCHMAKER_PROMPT_TITLE = 'Let Livoza find you matches?';
export const MATCHMAKER_PROMPT_BODY =
  "We'll like people who suit you every day, so you get more chances to match without doing a thing. These likes are free and never count towards your daily limit, so you keep all your own. See who we liked and switch it off any time.";
export const MATCHMAKER_YES_LABEL = 'Yes, find me matches';
export const MATCHMAKER_NO_LABEL = 'No thanks';
